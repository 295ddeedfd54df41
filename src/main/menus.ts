import { is, platform } from "@electron-toolkit/utils";
import { BrowserWindow, clipboard, type MenuItemConstructorOptions as Item, Menu } from "electron";
import { operations } from "@/bridge/contract";
import { sendToPage } from "./bridge";
import { isClientFile } from "./clientPage";
import { getMainWindow } from "./mainWindow";
import { hasUnsavedText } from "./quit";
import { applyZoomAction } from "./windowChrome";
import type { ZoomAction } from "./zoom";

type Role = NonNullable<Item["role"]>;

let isChinese = true;

const word = (chinese: string, english: string) => (isChinese ? chinese : english);

/** What Electron does itself and has English names for. False leaves an item out. */
const own = (chineseNames: { [Name in Role]?: string | false }): Item[] =>
  Object.entries(chineseNames)
    .filter(([, name]) => name)
    .map(([role, name]) => ({ role: role as Role, label: (isChinese && name) || undefined }));

const line: Item = { type: "separator" };

function reload() {
  if (hasUnsavedText()) sendToPage(operations.onReloadHeld);
  else getMainWindow()?.webContents.reload();
}

const zoom = (label: string, key: string, action: ZoomAction): Item => ({
  label,
  accelerator: `CmdOrCtrl+${key}`,
  click() {
    const window = BrowserWindow.getFocusedWindow();
    if (window) applyZoomAction(window, action);
  },
});

/** Gives the client its menu. Only macOS always shows it, but its keys work everywhere. */
export function setMenuLanguage(language: "zh" | "en"): void {
  isChinese = language === "zh";
  const ofMac = own({
    about: "关于 Zavik Feed",
    services: "服务",
    hide: "隐藏 Zavik Feed",
    hideOthers: "隐藏其他",
    unhide: "全部显示",
  });
  const ofDevelopment = [
    line,
    { label: word("重新载入", "Reload"), accelerator: "CmdOrCtrl+R", click: reload },
    ...own({ toggleDevTools: "开发者工具" }),
  ];
  const menu: Item[] = [
    {
      label: "Zavik Feed",
      submenu: [...(platform.isMacOS ? [...ofMac, line] : []), ...own({ quit: "退出 Zavik Feed" })],
    },
    {
      label: word("编辑", "Edit"),
      submenu: [
        ...own({ undo: "撤销", redo: "重做" }),
        line,
        ...own({ cut: "剪切", copy: "复制", paste: "粘贴" }),
        ...own({ pasteAndMatchStyle: "粘贴并匹配样式", selectAll: "全选" }),
      ],
    },
    {
      role: "windowMenu",
      label: word("窗口", "Window"),
      submenu: [
        zoom(word("放大", "Zoom In"), "Plus", "in"),
        zoom(word("缩小", "Zoom Out"), "-", "out"),
        zoom(word("实际大小", "Actual Size"), "0", "reset"),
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
      const label = word("复制链接地址", "Copy Link Address");
      menu.push({ label, click: () => clipboard.writeText(linkURL) });
    }
    if (menu.length === 0) return;
    // A menu called by a key belongs where the writer is, and not where the mouse is.
    const place = menuSourceType === "keyboard" ? { x, y } : {};
    Menu.buildFromTemplate(menu).popup({ window, ...place });
  });
}
