import { type ChatSession, completeSession, type Message } from "../store/chat";
import type { Rows } from "../store/store";
import { interviews } from "./chat/interviews";
import { plainTalk } from "./chat/plainTalk";
import { sampleSessions } from "./chat/sessions";
import type { StoredMessage } from "./chat/storedMessage";
import { toolWork } from "./chat/toolWork";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const longConversation: StoredMessage[] = interviews.flatMap(([day, question, answer]) => [
  { daysEarlier: 3 - day, role: "user", content: question },
  { daysEarlier: 3 - day, role: "assistant", content: answer },
]);

const conversations: Record<string, StoredMessage[]> = {
  ...plainTalk,
  ...toolWork,
  ses10: longConversation,
};

export function sampleChat(now: number): Rows {
  const chatSession: ChatSession[] = [];
  const message: Message[] = [];
  for (const { hoursAgo, ...written } of sampleSessions) {
    const updated = now - hoursAgo * HOUR;
    const stored = conversations[written.id] ?? [];
    stored.forEach(({ daysEarlier = 0, ...content }, index) => {
      message.push({
        id: `${written.id}m${index + 1}`,
        sessionId: written.id,
        createdAt: new Date(
          updated - (stored.length - 1 - index) * MINUTE - daysEarlier * DAY,
        ).toISOString(),
        streamStatus: "done",
        ...content,
      });
    });
    chatSession.push(
      completeSession({
        organizationId: "qingyu",
        userId: "linyue",
        createdAt: message.find((row) => row.sessionId === written.id)?.createdAt ?? at(updated),
        updatedAt: at(updated),
        agentId: "assistant",
        originClientPlatform: "electron",
        ...written,
      }),
    );
  }
  return {
    chatSession,
    message,
    projectRequest: [
      {
        id: "prq01",
        organizationId: "qingyu",
        proposedName: "客服答案助手",
        proposedSlug: "answer-desk",
        description: "通话中三秒内递上正确答案",
        status: "PENDING",
        project: null,
      },
    ],
    outboundMessage: [
      {
        id: "evt16",
        organizationId: "qingyu",
        status: "PENDING",
        text: "您好，青屿桌面端 Beta 已为您开放。",
      },
    ],
    host: [
      {
        id: "studio",
        organizationId: "qingyu",
        userId: "linyue",
        hostCredential: "hcstudio",
        displayName: "林悦的 Mac Studio",
        platform: "darwin",
        appVersion: "1.3.2",
        capabilities: {},
        toolsManifest: {},
        remoteControlEnabled: true,
        seenAt: at(now - 60 * DAY),
      },
    ],
  };
}

function at(time: number): string {
  return new Date(time).toISOString();
}
