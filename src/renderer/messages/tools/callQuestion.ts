import { type ComponentType, createContext, useContext } from "react";
import type { ToolPart } from "@/renderer/messages/chatMessage";

/** A call in whose block the user is asked whether it may run. */
export interface AskedCall {
  messageId: string;
  toolCallId: string;
}

const AskedCallContext = createContext<string | null>(null);

/** Names the call of a message that the user is asked about. */
export const AskedCallProvider = AskedCallContext.Provider;

export const useAskedCall = () => useContext(AskedCallContext);

const CallQuestionContext = createContext<ComponentType<{ tool: ToolPart }>>(() => null);

/** Whoever asks says here how the question looks in the block. */
export const CallQuestionProvider = CallQuestionContext.Provider;

export const useCallQuestion = () => useContext(CallQuestionContext);
