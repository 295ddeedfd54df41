import { once } from "node:events";
import { closeGate } from "../rules";
import type { Message } from "../store/chat";
import { select, store } from "../store/store";
import { cardNames, showCards } from "./cards";
import { longAnswer, richAnswer } from "./texts";
import type { Turn } from "./turns";
import { callComputerTool, callServiceTool, say, step, think } from "./voice";

/** The desktop tools that change nothing, or that ask for themselves. */
const quietTools = ["desktop_workspace_list", "desktop_workspace_read", "desktop_cli_plugin_run"];

interface TriggerWord {
  usage: string;
  effect: string;
  answer: (turn: Turn, rest: string) => Promise<void>;
}

const words: Record<string, TriggerWord> = {
  think: {
    usage: "think",
    effect: "先想两段，再回答",
    answer: (turn) =>
      step(turn, async () => {
        await think(turn, "先弄清楚问题在问什么：是要一个结论，还是要一份能照着做的清单？", 2000);
        await think(turn, "看起来是前者。那就先给结论，再补一句依据，细节留给追问。", 2000);
        await say(turn, "想好了：先做最小的一步，看到结果再决定第二步。");
      }),
  },
  search: {
    usage: "search <关键词>",
    effect: "在团队动态里搜索",
    answer: async (turn, rest) => {
      const found = await callServiceTool(
        turn,
        "conn_a1b2c3d4e5__events_search",
        { query: rest },
        () => searchEvents(turn.session.organizationId, rest),
      );
      const list = found.map(({ title, slug }) => `- [${title}](/events/${slug})`).join("\n");
      const answer = list
        ? `找到 ${found.length} 条动态：\n\n${list}`
        : `没有找到和「${rest}」有关的动态。`;
      await step(turn, () => say(turn, answer));
    },
  },
  list: {
    usage: "list <文件夹>",
    effect: "列出电脑上的文件夹，从不询问",
    answer: (turn, rest) =>
      answerWithTool(turn, "desktop_workspace_list", rest ? { relativeDir: rest } : {}),
  },
  run: {
    usage: "run <命令>",
    effect: "在电脑上运行命令",
    answer: (turn, rest) => answerWithTool(turn, "desktop_shell_run", commandOf(rest)),
  },
  ask: {
    usage: "ask <命令>",
    effect: "同上，但总是先请你批准",
    answer: (turn, rest) => answerWithTool(turn, "desktop_shell_run", commandOf(rest), true),
  },
  write: {
    usage: "write <路径> <内容>",
    effect: "在电脑上写一个文件",
    answer: (turn, rest) => {
      const [relativePath, content] = splitWord(rest);
      const args = { relativePath, content, mode: "create" };
      return answerWithTool(turn, "desktop_workspace_write", args);
    },
  },
  use: {
    usage: "use <工具> <JSON>",
    effect: "调用电脑提供的任意工具",
    answer: (turn, rest) => {
      const [tool, json] = splitWord(rest);
      return answerWithTool(turn, tool, JSON.parse(json || "{}"));
    },
  },
  card: {
    usage: "card <名称>",
    effect: `显示一张卡片：${cardNames.join("、")}；不写名称则全部显示`,
    answer: showCards,
  },
  rich: {
    usage: "rich",
    effect: "Markdown 能做的一切",
    answer: (turn) => step(turn, () => say(turn, richAnswer)),
  },
  long: {
    usage: "long",
    effect: "两百段的长回答",
    answer: (turn) => step(turn, () => say(turn, longAnswer())),
  },
  wait: {
    usage: "wait",
    effect: "说一句话，然后一直等到被停止",
    answer: (turn) =>
      step(turn, async () => {
        await say(turn, "我先停在这里，等你继续。");
        await Promise.race([closeGate(turn.session.id).opened, once(turn.ended, "abort")]);
      }),
  },
  fail: {
    usage: "fail",
    effect: "说一句话，然后出错；`fail 503` 直接拒绝",
    answer: async (turn) => {
      await step(turn, () => say(turn, "正在查询，请稍等。"));
      throw new Error("模型服务暂时不可用，请稍后重试");
    },
  },
};

/** Answers by script: the first word of the message decides. */
export async function answer(turn: Turn, text: string, files: Message["attachments"] = []) {
  const [word, rest] = splitWord(text.trim());
  if (turn.session.agentId === "clouddev") return showCards(turn, "cursor");
  const trigger = Object.hasOwn(words, word.toLowerCase()) && words[word.toLowerCase()];
  if (trigger) return trigger.answer(turn, rest);
  await step(turn, () => say(turn, plainAnswer(text, files)));
}

/** Words that refuse the turn before it begins; none but `fail 503` does. */
export function isRefused(text: string): boolean {
  return /^fail\s+503$/i.test(text.trim());
}

function plainAnswer(text: string, files: Message["attachments"] = []): string {
  const sizes = files.map(({ fileName, url }) => {
    const file = store.file.get(url.split("/").at(-2) ?? "");
    return `- ${fileName}（${file?.bytes.length ?? 0} 字节）`;
  });
  return [
    `收到：${text}`,
    ...(sizes.length ? [`附件：\n${sizes.join("\n")}`] : []),
    "## 我能做什么",
    "这里没有接入模型，回答都是事先写好的。用下面的词开头，可以看到不同的回答：",
    Object.values(words)
      .map(({ usage, effect }) => `- \`${usage}\`：${effect}`)
      .join("\n"),
  ].join("\n\n");
}

async function answerWithTool(turn: Turn, tool: string, args: object, alwaysAsks = false) {
  const isAsked = alwaysAsks || (turn.asksFirst && !quietTools.includes(tool));
  const outcome = await callComputerTool(turn, tool, args, isAsked);
  await step(turn, () => {
    if (outcome.kind === "denied") return say(turn, "好的，已取消。");
    const failed = outcome.kind === "failed" || outcome.text.startsWith("Error: ");
    if (failed) return say(turn, `没有成功：${outcome.text}`);
    return say(turn, `完成。${outcome.text.split("\n")[0]}`);
  });
}

function commandOf(line: string) {
  const [command = "", ...args] = line.split(/\s+/).filter(Boolean);
  return { command, args };
}

function splitWord(text: string): [word: string, rest: string] {
  const [, word = "", rest = ""] = /^(\S*)\s*([\s\S]*)$/.exec(text) ?? [];
  return [word, rest];
}

function searchEvents(organizationId: string, query: string) {
  const wanted = query.toLowerCase();
  return select(
    store.event,
    (event) =>
      event.organizationId === organizationId &&
      `${event.title}\n${event.summary}\n${event.body}`.toLowerCase().includes(wanted),
  )
    .slice(0, 8)
    .map(({ id, title, slug }) => ({ id, title, slug }));
}
