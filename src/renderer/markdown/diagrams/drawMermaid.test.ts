import { expect, test } from "vitest";
import { drawMermaid } from "./drawMermaid";
import { diagramFileBaseName, diagramTitle } from "./mermaidNames";
import { codeForMermaidRender } from "./repair/codeForMermaidRender";

const requirement = `requirementDiagram requirement 登录 { id: 1 text: 用户必须登录 risk: high verifymethod: test } element 客户端 { type: sim } 客户端 - satisfies 登录`;

test.each([
  [
    "a pie in one line",
    "pie showData 渠道占比 “线上”: 60 “门店”: 40",
    'pie showData\ntitle 渠道占比\n"线上" : 60\n"门店" : 40',
    ["渠道占比", "线上"],
  ],
  [
    "a sankey in one line",
    "sankey-beta 电费 & 水,运营,120 运营,利润,30",
    "sankey-beta\nnode_1,node_2,120\nnode_2,node_3,30",
    ["电费 &amp; 水", "运营", "利润"],
  ],
  [
    "a block diagram with Chinese names",
    "block-beta\ncolumns 3\n前端 后端 数据库\n前端 --> 后端\n后端 --> 数据库",
    'flowchart LR\nblock_1["前端"]\nblock_2["后端"]\nblock_3["数据库"]\nblock_1 --> block_2\nblock_2 --> block_3',
    ["前端", "后端", "数据库"],
  ],
  [
    "a block diagram with a gap",
    "block-beta\ncolumns 2\nspace a b\na --> b",
    "block-beta\ncolumns 2\nspace\na b\na --> b",
    [],
  ],
  [
    "requirements in one line",
    requirement,
    'requirementDiagram\nrequirement req_1 {\nid: 1\ntext: "用户必须登录"\nrisk: high\nverifymethod: test\n}\nelement element_1 {\ntype: sim\n}\nelement_1 - satisfies -> req_1',
    ["用户必须登录"],
  ],
  [
    "a plan",
    "gantt\nsection 一\n任务 :a1, 2024-01-01, 3d",
    "gantt\ntodayMarker off\nsection 一\n任务 :a1, 2024-01-01, 3d",
    ["任务"],
  ],
])("mends and draws %s", async (_, written, mended, words) => {
  expect(codeForMermaidRender(written)).toBe(mended);
  const { svg } = await drawMermaid("d", written, true);
  for (const word of words) expect(svg).toContain(word);
});

test.each([
  ["too long", `flowchart LR\n%% ${"x".repeat(16_000)}\nA --> B`],
  [
    "too long after it was mended",
    `block-beta\n${Array.from({ length: 1500 }, (_, index) => `块${index}`).join(" ")}`,
  ],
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
