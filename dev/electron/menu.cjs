/** Nothing shows these menus, but tests can read them and press their items. */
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

  popup() {}
}

module.exports = { Menu };
