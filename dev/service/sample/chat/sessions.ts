import type { ChatSession } from "../../store/chat";

/** Sessions from the latest to the oldest; what is left out has its usual value. */
export const sampleSessions: (Partial<ChatSession> & { id: string; hoursAgo: number })[] = [
  { id: "ses01", title: "整理 Beta 反馈", hoursAgo: 2, contextProjectId: "aurora" },
  { id: "ses02", title: "本周竞品动态", hoursAgo: 4, agentId: "scout" },
  {
    id: "ses03",
    title: "Release notes 0.9",
    hoursAgo: 22,
    agentId: "steward",
    contextDocumentTitle: "桌面端发布手册",
  },
  { id: "ses04", title: "迁移步骤拆解", hoursAgo: 28 },
  { id: "ses05", title: "翻译一段合同", hoursAgo: 47 },
  { id: "ses06", title: "看看这两张截图", hoursAgo: 53 },
  { id: "ses07", title: "待确认的事项", hoursAgo: 70 },
  {
    id: "ses08",
    title: "Fix flaky tests",
    hoursAgo: 76,
    agentId: "codexqingyu",
    boundHostId: "studio",
    executionMode: "local_cli",
    cliProvider: "codex",
    cliCwd: "/Users/linyue/aurora",
    cliSessionId: "th_81",
  },
  { id: "ses09", title: null, hoursAgo: 90, agentId: "scout" },
  { id: "ses10", title: "长对话：需求访谈", hoursAgo: 95 },
  { id: "ses11", title: "一次失败的请求", hoursAgo: 190 },
  {
    id: "ses12",
    title: "远程控制测试",
    hoursAgo: 260,
    boundHostId: "studio",
    remoteControlEnabled: false,
  },
  {
    id: "ses13",
    title: "Handover notes: first pass",
    hoursAgo: 6,
    organizationId: "harbor",
    agentId: "labassistant",
  },
  {
    id: "ses14",
    title: "传感器校准",
    hoursAgo: 120,
    organizationId: "harbor",
    agentId: "labassistant",
  },
];
