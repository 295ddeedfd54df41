import { copyTable } from "./messageTable";

/** The choices of theme and language, and the sections of the web application. */
export const getSiteUi = copyTable(
  {
    themeSwitcherAria: "界面主题",
    themeLight: "浅色",
    themeDark: "深色",
    themeSystem: "系统",
    localeSwitcherAria: "界面语言",
    localeZh: "中文",
    localeEn: "English",

    nav: {
      overview: "概览",
      agent: "开始对话",
      recordings: "会议记录",
      images: "图片库",
      swipe: "待处理",
      feed: "同事圈",
      docs: "知识库",
      resources: "资源",
      members: "组织",
      start: "入门",
      admin: "管理",
    },
  },
  {
    themeSwitcherAria: "Interface theme",
    themeLight: "Light",
    themeDark: "Dark",
    themeSystem: "System",
    localeSwitcherAria: "Interface language",
    localeZh: "中文",
    localeEn: "English",

    nav: {
      overview: "Overview",
      agent: "Start conversation",
      recordings: "Meeting records",
      images: "My images",
      swipe: "Swipe",
      feed: "Colleague circle",
      docs: "Knowledge base",
      resources: "Resources",
      members: "Organization",
      start: "Getting started",
      admin: "Admin",
    },
  },
);
