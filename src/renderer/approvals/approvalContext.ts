import { createContext, type RefObject, useContext } from "react";
import type { PendingDesktopLocalApproval } from "@/bridge/approvals";

/** What the host asks the user in the chat around, and how it is answered. */
export interface LocalApproval {
  pending: PendingDesktopLocalApproval | null;
  /** Where the user reads and answers it. */
  place: RefObject<HTMLDivElement | null>;
  /** The answer is on its way. */
  busy: boolean;
  /** It takes no answer yet, since nobody can have read it. */
  justShown: boolean;
  resolve(approved: boolean): void;
  /** Also allows the same command or tool from now on. */
  resolveAlwaysAllow(): void;
  /** A coding agent on this computer answers in this chat. */
  localCliSession: boolean;
  localCliProvider: string | null;
}

export const DesktopLocalApprovalContext = createContext<LocalApproval | null>(null);

export const useDesktopLocalApprovalContext = () => useContext(DesktopLocalApprovalContext);
