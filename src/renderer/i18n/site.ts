import { copyTable } from "./messageTable";

/** The choices of theme and language. */
export const getSiteUi = copyTable(
  {
    themeSwitcherAria: "界面主题",
    themeLight: "浅色",
    themeDark: "深色",
    themeSystem: "系统",
    localeSwitcherAria: "界面语言",
    localeZh: "中文",
    localeEn: "English",
  },
  {
    themeSwitcherAria: "Interface theme",
    themeLight: "Light",
    themeDark: "Dark",
    themeSystem: "System",
    localeSwitcherAria: "Interface language",
    localeZh: "中文",
    localeEn: "English",
  },
);
