import type { LocalCliProvider } from "@/bridge/localCli";

export interface ChatSession {
  id: string;
  organizationId: string;
  userId: string;
  title: string | null;
  createdAt: string;
  updatedAt: string;
  archived: boolean;
  agentId: string | null;
  contextDocumentTitle: string | null;
  contextProjectId: string | null;
  contextFolderId: string | null;
  cursorLastRunStatus: string | null;
  activeSkill: string | null;
  boundHostId: string | null;
  originClientPlatform: string | null;
  remoteControlEnabled: boolean;
  activeRunId: string | null;
  executionMode: "zavik_agent" | "local_cli";
  cliProvider: LocalCliProvider | null;
  cliCwd: string | null;
  /** The conversation that the coding agent itself keeps on its computer. */
  cliSessionId: string | null;
}

export interface Card {
  cardType: string;
  uniqueKey: string;
  payload: object;
}

export interface ToolPart {
  type: "dynamic-tool";
  toolCallId: string;
  toolName: string;
  input: unknown;
  state:
    | "input-streaming"
    | "input-available"
    | "approval-requested"
    | "output-available"
    | "output-error"
    | "output-denied";
  output?: unknown;
  errorText?: string;
  approval?: { id: string };
}

export type MessagePart =
  | { type: "text"; text: string; metadata?: { localCliLog: true } }
  | { type: "reasoning"; text: string }
  | { type: "file"; url: string; mediaType: string; filename?: string }
  | ToolPart
  | { type: "data-zavik-structured-card"; id: string; data: Card };

interface ToolTraceStep {
  text: string;
  dynamicToolCalls: { toolCallId: string; toolName: string; input: unknown; state: string }[];
  dynamicToolResults: {
    toolCallId: string;
    output?: unknown;
    outputPreview?: string;
    errorText?: string;
  }[];
}

/** New answers are stored as parts; the other forms are those of earlier years. */
export interface Message {
  id: string;
  sessionId: string;
  role: "user" | "assistant";
  createdAt: string;
  streamStatus: "streaming" | "done" | "stopped" | "error";
  parts?: MessagePart[];
  content?: string | { type: "text"; text: string }[];
  attachments?: { url: string; fileName: string; mimeType: string }[];
  metadata?: {
    runId?: string;
    createdAt?: string;
    localCliParts?: MessagePart[];
    cliModel?: string;
    toolTrace?: { steps: ToolTraceStep[] };
    textSteps?: { step: number; text: string; role: "final" | "narration" }[];
    attachmentIds?: string[];
    structuredCards?: Card[];
  };
}

/** An offer of the agent to connect tools, open until it is taken up or expires. */
export interface McpConnectionDraft {
  id: string;
  organizationId: string;
  sessionId: string;
  expiresAt: string;
  state: "open" | "committed";
  items: McpDraftItem[];
}

interface McpDraftItem {
  itemId: string;
  action: "CREATE" | "UPDATE" | "BIND";
  label: string;
  baseUrl: string;
  bearerMasked: string;
  selectedDefault: boolean;
  probe?: {
    ok: boolean;
    toolCount: number;
    toolNames: string[];
    truncated: boolean;
    message?: string;
  };
  diff?: {
    baseUrl?: { from: string; to: string };
    bearerMasked?: { from: string; to: string };
  };
}

/** Its id is that of the event which holds the message back. */
export interface OutboundMessage {
  id: string;
  organizationId: string;
  status: "PENDING" | "APPROVED" | "REJECTED" | "CANCELLED";
  text: string;
}

export interface ProjectRequest {
  id: string;
  organizationId: string;
  proposedName: string;
  proposedSlug: string;
  description: string | null;
  status: "PENDING" | "APPROVED" | "REJECTED" | "FAILED" | "CANCELLED";
  project: { url: string; slug: string } | null;
}

type NewSession = Pick<ChatSession, "id" | "organizationId" | "userId" | "createdAt"> &
  Partial<ChatSession>;

export function completeSession(written: NewSession): ChatSession {
  return {
    title: null,
    updatedAt: written.createdAt,
    archived: false,
    agentId: null,
    contextDocumentTitle: null,
    contextProjectId: null,
    contextFolderId: null,
    cursorLastRunStatus: null,
    activeSkill: null,
    boundHostId: null,
    originClientPlatform: null,
    remoteControlEnabled: true,
    activeRunId: null,
    executionMode: "zavik_agent",
    cliProvider: null,
    cliCwd: null,
    cliSessionId: null,
    ...written,
  };
}
