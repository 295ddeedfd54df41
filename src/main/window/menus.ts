import { is, platform } from "@electron-toolkit/utils";
import { BrowserWindow, clipboard, type MenuItemConstructorOptions as Item, Menu } from "electron";
import { operations } from "@/bridge/contract";
import { sendToPage } from "../bridge";
import { inLanguage } from "../language";
import { hasUnsavedText } from "../quit";
import { isClientFile } from "./clientPage";
import { getMainWindow } from "./mainWindow";
import { applyZoomAction } from "./windowChrome";
import type { ZoomAction } from "./zoom";

type Role = NonNullable<Item["role"]>;

/** What Electron does itself and has English names for. False leaves an item out. */
const own = (chineseNames: { [Name in Role]?: string | false }): Item[] =>
  Object.entries(chineseNames).flatMap(([role, name]) =>
    name ? { role: role as Role, label: inLanguage(name, "") || undefined } : [],
  );

const line: Item = { type: "separator" };

const reload: Item["click"] = (_item, window) => {
  if (window === getMainWindow() && hasUnsavedText()) sendToPage(operations.onReloadHeld);
  else if (window instanceof BrowserWindow) window.webContents.reload();
};

const zoom = (label: string, key: string, action: ZoomAction): Item => ({
  label,
  accelerator: `CmdOrCtrl+${key}`,
  click(_item, window) {
    if (window instanceof BrowserWindow) applyZoomAction(window, action);
  },
});

/** Gives the client its menu. Only macOS always shows it, but its keys work everywhere. */
export function installMenu(): void {
  const ofMac = own({
    about: "关于 Zavik Feed",
    services: "服务",
    hide: "隐藏 Zavik Feed",
    hideOthers: "隐藏其他",
    unhide: "全部显示",
  });
  const ofDevelopment = [
    line,
    { label: inLanguage("重新载入", "Reload"), accelerator: "CmdOrCtrl+R", click: reload },
    ...own({ toggleDevTools: "开发者工具" }),
  ];
  const menu: Item[] = [
    {
      label: "Zavik Feed",
      submenu: [...(platform.isMacOS ? [...ofMac, line] : []), ...own({ quit: "退出 Zavik Feed" })],
    },
    {
      label: inLanguage("编辑", "Edit"),
      submenu: [
        ...own({ undo: "撤销", redo: "重做" }),
        line,
        ...own({ cut: "剪切", copy: "复制", paste: "粘贴" }),
        ...own({ pasteAndMatchStyle: "粘贴并匹配样式", selectAll: "全选" }),
      ],
    },
    {
      role: "windowMenu",
      label: inLanguage("窗口", "Window"),
      submenu: [
        zoom(inLanguage("放大", "Zoom In"), "Plus", "in"),
        zoom(inLanguage("缩小", "Zoom Out"), "-", "out"),
        zoom(inLanguage("实际大小", "Actual Size"), "0", "reset"),
        line,
        ...own({ togglefullscreen: "全屏", minimize: "最小化", close: "关闭窗口" }),
        ...(is.dev ? ofDevelopment : []),
      ],
    },
  ];
  Menu.setApplicationMenu(Menu.buildFromTemplate(menu));
}

/** Offers at a right click what is possible there. */
export function installContextMenu(window: BrowserWindow): void {
  window.webContents.on("context-menu", (_event, params) => {
    const { editFlags, isEditable, linkURL, menuSourceType, x, y } = params;
    const menu = own({
      cut: editFlags.canCut && "剪切",
      copy: editFlags.canCopy && "复制",
      paste: editFlags.canPaste && "粘贴",
      selectAll: isEditable && "全选",
    });
    if (linkURL && !isClientFile(linkURL)) {
      const label = inLanguage("复制链接地址", "Copy Link Address");
      menu.push({ label, click: () => clipboard.writeText(linkURL) });
    }
    if (menu.length === 0) return;
    // A menu called by a key belongs where the writer is, and not where the mouse is.
    const place = menuSourceType === "keyboard" ? { x, y } : {};
    Menu.buildFromTemplate(menu).popup({ window, ...place });
  });
}
