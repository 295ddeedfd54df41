import { messageTable } from "@/renderer/i18n/messageTable";

/** Who can be mentioned, what an agent is doing about it, and the binding of related events. */
export const getDiscussionMessages = messageTable(
  {
    mentionHint: "输入 @ 提及成员",
    membersLoading: "加载成员…",
    noMemberFound: "无匹配成员",
    skillHint: "输入 / 选择 Skill",
    noSkills: "暂无已安装的 Skill",

    agentReading: "数字员工正在阅读上下文…",
    agentCallingTool: "数字员工正在调用工具…",
    agentGenerating: "数字员工正在生成回复…",
    agentWorking: "数字员工正在处理…",
  },
  {
    mentionHint: "Type @ to mention someone",
    membersLoading: "Loading members…",
    noMemberFound: "Nobody found",
    skillHint: "Type / to choose a skill",
    noSkills: "No skills installed",

    agentReading: "The digital worker is reading the context…",
    agentCallingTool: "The digital worker is calling a tool…",
    agentGenerating: "The digital worker is writing a reply…",
    agentWorking: "The digital worker is on it…",
  },
);
