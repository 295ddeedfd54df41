import { win32 } from "node:path";
import { type Command, forEachChild, parse, type SyntaxNode } from "unbash";
import { isDangerousShellCommand, isInlineEvalShellCommand } from "../permissions";

const SHELLS = /^(sh|bash|zsh|dash|ksh|fish|cmd|powershell|pwsh)(\.exe)?$/i;
const SCRIPT_FLAG = /^(-[a-z]*c|-command|\/c)$/i;

/** What runs the command that follows its own name and options. */
const RUNNERS = new Set("command env eval exec find nice nohup time timeout xargs".split(" "));

/** Whatever the system, the paths of all systems are understood. */
const nameOf = (program: string) => win32.basename(program);

const wordsOf = ({ name, args }: Command): string[] => [
  name?.value ?? "",
  ...args.map((word) => (word.type === "Word" ? word.value : word.text)),
];

/** The script that a shell is handed, as `ls` in `bash -lc ls`. */
function scriptOf([program = "", ...args]: string[]): string | undefined {
  const flag = args.findIndex((arg) => SCRIPT_FLAG.test(arg));
  return SHELLS.test(nameOf(program)) && flag >= 0 ? args[flag + 1] : undefined;
}

/** The command as it was meant, without the shell that an agent starts for it. */
export function withoutShell(command: string): string {
  const [statement, ...more] = parse(command).commands;
  if (statement?.command.type !== "Command" || more.length > 0) return command;
  const words = wordsOf(statement.command);
  const script = scriptOf(words);
  return script !== undefined && script === words.at(-1) ? script : command;
}

function isRiskyCommand([program = "", ...args]: string[]): boolean {
  const script = scriptOf([program, ...args]);
  return (
    isDangerousShellCommand(program, args) ||
    isInlineEvalShellCommand(program, args) ||
    (script !== undefined && isRiskyCommandLine(script))
  );
}

function isRisky(words: string[]): boolean {
  if (!RUNNERS.has(nameOf(words[0] ?? ""))) return isRiskyCommand(words);
  return words.some((_, start) => isRiskyCommand(words.slice(start)));
}

/**
 * Whether the user is asked about a command line in every mode. Each command in it counts, wherever
 * it stands, and what cannot be read is no better.
 */
export function isRiskyCommandLine(line: string): boolean {
  let found = false;
  function visit(node: SyntaxNode) {
    found ||= node.type === "Script" && "errors" in node && Boolean(node.errors?.length);
    found ||= node.type === "Command" && isRisky(wordsOf(node));
    if (!found) forEachChild(node, visit);
  }
  visit(parse(line));
  return found;
}
