import mermaid from "mermaid";
import { expect, test } from "vitest";
import { drawMermaid } from "./drawMermaid";
import { mermaidConfig } from "./mermaidConfig";
import { diagramFileBaseName, diagramTitle } from "./mermaidNames";

/** Diagrams of every kind with Chinese words, as agents write them. */
const diagrams = {
  flowchart: 'flowchart LR\n开始 --> B{检查}\nB -->|通过| C["放量 20%"]\nsubgraph 子图\nC\nend',
  "flowchart with brackets in its labels":
    "graph TD\nA[用户(登录)] --> B[(数据库)]\nB -->|命中 (1)| C[读取 arr[0]]\nsubgraph 后端 (Node)\nC\nend",
  sequence: "sequenceDiagram\nparticipant 用户\n用户->>服务: 登录请求\nNote over 用户: 加密",
  "sequence with signs":
    "sequenceDiagram\n用户->>服务: 登录#35; 请求; 然后等待\n服务->>用户: 见 #12 号问题",
  class: "classDiagram\nclass 动物 {\n+String 名字\n}\n动物 <|-- 小狗",
  state: "stateDiagram-v2\n[*] --> 草稿\n草稿 --> 已发布 : 通过",
  er: 'erDiagram\n用户 ||--o{ 订单 : 下单\n用户 {\nstring name "姓名"\n}',
  journey: "journey\ntitle 一天\nsection 上班\n泡茶 #1 红茶: 5: 同事",
  gantt: "gantt\nsection 开发\n任务 :a1, 2024-01-01, 3d",
  pie: 'pie title 占比\n"线上" : 60\n"门店" : 40',
  "pie in one line": "pie showData 渠道占比 “线上”: 60 “门店”: 40",
  quadrant: "quadrantChart\nx-axis 低成本 --> 高成本\n登录: [0.3, 0.6]",
  "quadrant with brackets in its names":
    "quadrantChart\ntitle 需求 (2026)\nx-axis 成本 (低) --> 高\n离线草稿 (P0): [0.3, 0.8]\nPlan A (2024 年底): [0.1, 0.2]",
  requirement:
    "requirementDiagram\nrequirement 登录 {\nid: 1\ntext: 用户 (全部) 必须登录, 否则退出\n}",
  "requirement in one line":
    "requirementDiagram requirement 登录 { id: 1 text: 用户必须登录 } element 客户端 { type: sim } 客户端 - satisfies 登录",
  git: 'gitGraph\ncommit id: "初始"\nbranch 开发\ncommit',
  c4: 'C4Context\nPerson(user, "用户", "使用者")',
  mindmap: "mindmap\nroot((产品))\n  增长",
  timeline: "timeline\n2021 : 成立",
  zenuml: "zenuml\n用户->服务.下单()",
  sankey: "sankey-beta\n电费,运营,120\n运营,利润,30",
  "sankey in one line": "sankey-beta 电费 & 水,运营,120 运营,利润,30",
  "sankey with quotes": 'sankey-beta\n"电费, 水费",运营,120',
  xychart: "xychart-beta\ntitle 销售 趋势\nx-axis 月份 [一月, 2 月份]\nbar [1, 2]",
  block: 'block-beta\ncolumns 3\na["前端"] space:2\nb:2 后端\na --> 后端',
  packet: 'packet-beta\n0-15: "源端口"',
  kanban: "kanban\n待办\n  [写文档]",
  architecture: "architecture-beta\nservice db(database)[数据库]",
  radar: 'radar-beta\naxis a["沟通"], b["编码"], c["设计"]\ncurve x["小明"]{1, 2, 3}',
  treemap: 'treemap-beta\n"产品"\n  "移动端": 30',
  venn: 'venn-beta\nset A["前端"]\nset B["后端"]',
  ishikawa: "ishikawa-beta\n登录失败\n  系统",
  treeView: 'treeView-beta\n"项目"\n  "源码"',
  wardley: "wardley-beta\ncomponent 绿茶 [0.79, 0.61]",
  cynefin: 'cynefin-beta\ncomplex\n  "市场调研"',
};

test.each(Object.entries(diagrams))("draws a %s diagram with its words", async (_, code) => {
  const { svg, width, height } = await drawMermaid("d", code, true);
  expect(svg).toMatch(new RegExp(`^<svg[^>]* width="${width}" height="${height}"`));
  const words = svg.replace(/<[^>]*>|\s/g, "").replaceAll("&amp;", "&");
  for (const word of code.match(/\p{Script=Han}{2,}/gu) ?? []) expect(words).toContain(word);
});

test("draws as it is written what the renderer takes", async () => {
  const sample = `block-beta\ncolumns 1\ndb(("DB"))\nblockArrowId6<["&nbsp;&nbsp;"]>(down)\nblock:ID\nA\nB["wide"]\nend\nspace\nD\nID --> D`;
  for (const code of [sample, diagrams.block, diagrams.flowchart]) {
    mermaid.initialize(mermaidConfig(false));
    const drawn = await mermaid.render("d", code);
    expect(await drawMermaid("d", code, false)).toMatchObject({
      width: drawn.width,
      height: drawn.height,
    });
  }
});

test.each([
  ["too long", `flowchart LR\n%% ${"x".repeat(16_000)}\nA --> B`],
  ["unreadable", "flowchart LR\nA -- ("],
])("draws nothing that is %s", async (_, code) => {
  await expect(drawMermaid("d", code, false)).rejects.toThrow();
});

test("takes no orders from the text of a diagram", async () => {
  const { svg } = await drawMermaid(
    "d",
    `%%{init: {"securityLevel": "loose", "htmlLabels": true}}%%\nflowchart LR\nA["<img src=x onerror=act()>"] --> B\nclick A "javascript:act()"`,
    false,
  );
  expect(svg).not.toMatch(/<img|<foreignObject|javascript:/);
});

test("names a drawing after its title", () => {
  expect(diagramTitle("flowchart LR\naccTitle: 审批流程\ntitle 流程")).toBe("审批流程");
  expect(diagramTitle("pie title 占比\n")).toBe("占比");
  expect(diagramTitle("graph TD\nA")).toBe("流程图");
  expect(diagramFileBaseName("gantt\ntitle 计划: 一/二")).toBe("计划 一 二");
  expect(diagramFileBaseName("gantt\ntitle ???")).toBe("zavik-feed-mermaid");
});
