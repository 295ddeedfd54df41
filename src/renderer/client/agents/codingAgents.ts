import type { LocalCliProvider } from "@/bridge/localCli";
import { BUILTIN_AGENT_ICONS_DIR } from "../pictures/builtinAgents";

interface CodingAgent {
  name: string;
  /** What its makers call the program. */
  program: string;
  icon: string;
}

/** What a computer can run when it is installed there, in the order in which it is shown. */
export const codingAgents: Record<LocalCliProvider, CodingAgent> = {
  claude: {
    name: "Claude",
    program: "Claude Code",
    icon: `${BUILTIN_AGENT_ICONS_DIR}/claude-code.png`,
  },
  codex: { name: "Codex", program: "Codex CLI", icon: `${BUILTIN_AGENT_ICONS_DIR}/codex.svg` },
  cursor: {
    name: "Cursor",
    program: "Cursor Agent",
    icon: `${BUILTIN_AGENT_ICONS_DIR}/cursor.png`,
  },
};

export const PROVIDER_ORDER = Object.keys(codingAgents) as LocalCliProvider[];

/** The service may also name one that this client does not know. */
export const codingAgentOf = (provider: string | null | undefined): CodingAgent | undefined =>
  codingAgents[provider as LocalCliProvider];
