import { copyTable } from "./messageTable";

/** The texts of the agent editor that follow the chosen language. */
export const getAdminUiMessages = copyTable(
  {
    adminTableColActions: "操作",
    adminTableMoreActions: "更多操作",
    apiTokensPlainDialogTitle: "请保存你的令牌",
    apiTokensPlainDialogDescription:
      "此明文仅显示一次。建议保存到本组织「资源与密钥」（键名 ZAVIK_API_TOKEN），或复制后妥善保管，勿提交到仓库。",
    agentVisibilitySelectorHelpAria: "可见范围说明",
    agentVisibilitySelectorHelpSelf:
      "仅创建者：只有你自己能对话、修改和查看这个数字员工，其他人（包括管理员）在目录里都看不到它，就像你的私人助理。",
    agentVisibilitySelectorHelpSubjects:
      "指定主体：你自己 + 名单里的人和数字员工可以使用；管理员可以治理（停用/改归属），但不会替你使用。",
    agentVisibilitySelectorHelpOrg:
      "全组织：组织内所有成员和数字员工都能看到并使用，属于团队共用的公共数字员工。",
    agentVisibilitySelectorHelpLink: "查看完整说明",
  },
  {
    adminTableColActions: "Actions",
    adminTableMoreActions: "More actions",
    apiTokensPlainDialogTitle: "Save your token",
    apiTokensPlainDialogDescription:
      "This plaintext is shown only once. Save it to Resources & secrets (key ZAVIK_API_TOKEN), or copy and store it safely—never commit to a repo.",
    agentVisibilitySelectorHelpAria: "About visibility scope",
    agentVisibilitySelectorHelpSelf:
      "Only you: only you can chat with, edit, or view this digital worker. No one else — not even admins — can see it in the catalog. It's your personal assistant.",
    agentVisibilitySelectorHelpSubjects:
      "Selected people: you plus the people/workers on the list can use it. Admins can govern it (disable / reassign) but can't use it on your behalf.",
    agentVisibilitySelectorHelpOrg:
      "Whole organization: every member and digital worker in the org can see and use it — a shared team asset.",
    agentVisibilitySelectorHelpLink: "See full explanation",
  },
);
