import type { SentQuestion } from "@/renderer/client/chats/chatRecords";
import type { ChatSessionDetail } from "@/renderer/client/chats/chatSessions";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import type { MessageStore } from "./messageStore";
import type { Order, TurnEvent } from "./turn";

/** What carries the orders of one chat needs to know of it. */
export interface ChatInHand {
  chatId: string;
  messages: MessageStore;
  sessionId(): string | null;
  /** Ends what is not to be sent any more, since the user has stopped it or has left. */
  throwIfStopped(): void;
  /** The service has named the session: of a new chat, or another one to go on in. */
  moveTo(sessionId: string): void;
  /** The answer is complete, which the service is about to hear as well. */
  lookSoon(): void;
}

/** How the turn stands when nothing more arrives here for an order. */
export type Ending = Omit<Extract<TurnEvent, { type: "ended" }>, "type">;

/** How the agents of one kind are asked, and how their answers arrive. */
export interface Carrier {
  /** The messages with what has been heard of the answer before the service has stored it. */
  preview?(messages: UiMessage[]): UiMessage[];
  /** Whether it will be told of the answer's end, and nobody needs to look for that. */
  hearsEnd?(): boolean;
  /** Shows what the session holds; answers the run that can be picked up. */
  follow(detail: ChatSessionDetail): string | undefined;
  /** Whether the service has a question of that chat after all. */
  isStored(question: SentQuestion, chatId: string, stored: ChatSessionDetail["messages"]): boolean;
  /** Does what takes long before the last look at the session: what is said elsewhere after it is dropped. */
  getReady?(): Promise<unknown>;
  /** Tells when the service has taken the order, and settles at its end. */
  carry(order: Order, onTaken: () => void): Promise<Ending>;
  /** Takes nothing more of the answer. */
  cut(): void;
  stopAtService(sessionId: string): Promise<unknown>;
}

export interface Carriers {
  cloud(chat: ChatInHand): Carrier;
  localCli(chat: ChatInHand): Carrier;
}
