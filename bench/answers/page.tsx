import "./page.css";
import { type ReactNode, useState } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { Streamdown } from "streamdown";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { ThemeProvider } from "@/renderer/kit/theme";
import { AgentMarkdownRenderer } from "@/renderer/messages/AgentMarkdown";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { DesktopMessageList } from "@/renderer/messages/DesktopMessageList";
import { type AnswerName, answers } from "./answer";

function message(id: number, text: string): UiMessage {
  const metadata = { createdAt: new Date(id * 60_000).toISOString() };
  const role = id % 2 ? "assistant" : "user";
  return { id: `m${id}`, role, metadata, parts: [{ type: "text", text }] };
}

function conversation(count: number) {
  const earlier = Array.from({ length: count }, (_, id) =>
    message(id, answers.mixed.slice(id, id + 20).join("")),
  );
  const agent = { name: "发布协调员" };
  const user = { name: "林悦" };
  const resolveMessageCreatedAt = (_: string, createdAt = "") => createdAt;
  return (answer: string) => (
    <DesktopMessageList
      messages={[...earlier, message(count + 1, answer)]}
      isStreaming
      sessionId="s"
      askedCall={null}
      {...{ agent, user, resolveMessageCreatedAt }}
    />
  );
}

const views: Record<string, (answer: string) => ReactNode> = {
  client: (answer) => <AgentMarkdownRenderer content={answer} isStreaming />,
  streamdown: (answer) => <Streamdown>{answer}</Streamdown>,
  paragraphs: (answer) =>
    answer.split("\n\n").map((text, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: paragraphs have no other name than their place
      <p key={index}>{text}</p>
    )),
  chat: conversation(0),
  longChat: conversation(500),
};

const scroller = document.getElementById("root") as HTMLElement;
let pieces: string[] = [];
let arrived = 0;
let arrive = (_: string) => {};

/** Only what draws the answer has something to do when a piece of it arrives. */
function Answer({ view, start }: { view: string; start: string }) {
  const [answer, setAnswer] = useState(start);
  const [draw] = useState(() => views[view]);
  arrive = setAnswer;
  return draw?.(answer);
}

function show(count: number) {
  arrived = count;
  flushSync(() => arrive(pieces.slice(0, count).join("")));
  scroller.scrollTop = scroller.scrollHeight;
}

/** Draws so many pieces of the answer, with whatever stands before it. */
async function open(view: string, answer: AnswerName, count: number) {
  pieces = answers[answer];
  createRoot(scroller).render(
    <MemoryRouter>
      <ThemeProvider>
        <LocaleProvider>
          <Answer view={view} start={pieces.slice(0, count).join("")} />
        </LocaleProvider>
      </ThemeProvider>
    </MemoryRouter>,
  );
  // Earlier messages, and what is loaded with the first that needs it, arrive after that.
  for (let before = -1, now = 0; before !== now; ) {
    await new Promise((later) => setTimeout(later, 1000));
    await new Promise((idle) => requestIdleCallback(idle));
    [before, now] = [now, scroller.getElementsByTagName("*").length];
  }
  show(count);
}

/** Lets more pieces arrive, one a frame or at a pace; answers how long each has held up the page. */
async function write(count: number, paceMs?: number) {
  const times: number[] = [];
  while (times.length < count) {
    const start = performance.now();
    show(arrived + 1);
    times.push(performance.now() - start);
    await new Promise<unknown>((next) =>
      paceMs ? setTimeout(next, paceMs) : requestAnimationFrame(next),
    );
  }
  return times;
}

export type AnswerPage = { open: typeof open; write: typeof write };

Object.assign(window, { answerPage: { open, write } });
