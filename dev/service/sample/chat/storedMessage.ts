import type { Message } from "../../store/chat";

export type StoredMessage = Omit<Message, "id" | "sessionId" | "createdAt" | "streamStatus"> & {
  streamStatus?: Message["streamStatus"];
  daysEarlier?: number;
};

export const says = (text: string): StoredMessage => ({ role: "user", content: text });
