/** Nothing shows these menus, but their keys work, and tests can read them and press their items. */
class Menu {
  static #ofApplication = null;

  static buildFromTemplate(template) {
    const menu = new Menu();
    menu.items = template.map(({ submenu, ...item }) =>
      submenu ? { ...item, submenu: Menu.buildFromTemplate(submenu) } : item,
    );
    return menu;
  }

  static getApplicationMenu = () => Menu.#ofApplication;

  static setApplicationMenu(menu) {
    Menu.#ofApplication = menu;
  }

  /** Presses the item of a key that the page has left alone. */
  static pressKey(key, window) {
    const items = Menu.#ofApplication.items.flatMap(({ submenu }) => submenu?.items ?? []);
    const item = items.find(({ accelerator }) => accelerator === `CmdOrCtrl+${key}`);
    item?.click?.(item, window);
  }

  popup() {}
}

// Stands until the client has a menu of its own. Its reload asks nobody.
const reload = (_item, window) => window.webContents.reload();
const view = [{ label: "Reload", accelerator: "CmdOrCtrl+R", click: reload }];
Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: "View", submenu: view }]));

module.exports = { Menu };
