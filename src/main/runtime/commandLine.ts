import { win32 } from "node:path";
import { type Command, forEachChild, parse, type SyntaxNode } from "unbash";

/** These delete, write to whole disks, or work with somebody else's rights. */
const DANGEROUS =
  /^(rm|shred|unlink|rimraf|del|erase|rd|ri|remove-item|dd|mkfs(\..+)?|sudo|doas|su|pkexec)$/;

/** These run the command that stands behind their options, its variables and a time. */
const RUNNER =
  /^(builtin|busybox|command|env|eval|exec|nice|nohup|npx|poetry|run|setsid|stdbuf|time|timeout|trap|uv|xargs)$/;
const BEFORE_COMMAND = /^(-.*|\w+=.*|[\d.]+[smhd]?)$/s;
const RUNNER_OPTION_WITH_VALUE = /^(-[CEIVadsuv]|--with)$/;

/** These run a file, or a text that no file holds: from their options or their input. */
const SHELL = /^(source|\.|(ba|da|fi|k|z)?sh)$/;
const SHELL_TEXT = /^-[a-z]*[cs]$/;
const LANGUAGE = /^(python|pypy|node|nodejs|bun|tsx|ruby|perl|php|lua|osascript|rscript)[\d.]*$/;
const LANGUAGE_TEXT = /^(-[a-z\d]*[Ecep]|--(eval|print))/;
const OPTION_WITH_VALUE =
  /^(-[a-z]*o|-[IWXr]|--(env-file|import|init-file|loader|require|rcfile))$/;
const INPUT = /^(-$|\/dev\/|<\()/;
const NEEDS_NO_FILE = /^(-[mvV]|--(help|test|version))$/;
const WINDOWS_SHELL = /^(cmd|powershell|pwsh)$/;

/** Only the shell can tell such a name, while the folder in front of one doesn't matter. */
const HIDDEN_NAME = /^[^ \t\n]*([$`*?{(]|\[.)/;
const HIDDEN_FOLDER = /^\$(\w+|\{\w+\}|\([^()]*\))\//;

/** Whatever the system, the paths of all systems are understood. */
const nameOf = (program = "") =>
  win32
    .basename(program)
    .toLowerCase()
    .replace(/\.exe$/, "");

function runsText(args: string[], text: RegExp) {
  const own = args.filter((_, i) => !OPTION_WITH_VALUE.test(args[i - 1] ?? ""));
  const isWord = (arg = "") => /^[^-+]/.test(arg);
  const isFile = (arg: string, i: number) =>
    // Behind an option, a word that doesn't look like a file may be its value.
    NEEDS_NO_FILE.test(arg) || (isWord(arg) && (/[./]/.test(arg) || i === 0 || isWord(own[i - 1])));
  const file = own.findIndex(isFile);
  const before = file < 0 ? own : own.slice(0, file + 1);
  const hasFile = file >= 0 || own.some(isWord);
  return !hasFile || before.some((arg) => text.test(arg) || INPUT.test(arg));
}

/** Whether the user is asked about a command in every mode. Its words are what its program gets. */
export function isRiskyCommand(words: string[]): boolean {
  const start = words.findIndex(
    (word, i) =>
      !RUNNER.test(nameOf(word)) &&
      !BEFORE_COMMAND.test(word) &&
      !RUNNER_OPTION_WITH_VALUE.test(words[i - 1] ?? ""),
  );
  const [path = "", ...args] = start < 0 ? [] : words.slice(start);
  const program = path.replace(HIDDEN_FOLDER, "");
  const name = nameOf(program);
  if (DANGEROUS.test(name)) return true;
  // PowerShell sets its variables so.
  if (HIDDEN_NAME.test(program)) return args[0] !== "=";
  // What `eval` and `trap` get is a line of its own.
  if (/[ \t\n]/.test(program)) return isRiskyCommandLine(program);
  if (name === "find") {
    const [, ...commands] = args.join("\0").split(/(?:^|\0)-(?:exec|ok)(?:dir)?\0/);
    return args.includes("-delete") || commands.some((each) => isRiskyCommand(each.split("\0")));
  }
  // An alias that begins so is a command line.
  if (name === "git")
    return args.some(
      (arg, i) =>
        /^alias\..*=!/i.test(arg) || (/^!/.test(arg) && /^alias\./i.test(args[i - 1] ?? "")),
    );
  if (WINDOWS_SHELL.test(name)) return !args.some((arg) => /\.(bat|cmd|ps1)$/i.test(arg));
  if (SHELL.test(name)) return runsText(args, SHELL_TEXT);
  return LANGUAGE.test(name) && runsText(args, LANGUAGE_TEXT);
}

const wordsOf = ({ name, args }: Command): string[] => [
  name?.value ?? "",
  ...args.map((word) => (word.type === "Word" ? word.value : word.text)),
];

/**
 * The same for a line that a shell reads. Each command in it counts, wherever it stands, and what
 * cannot be read is no better.
 */
export function isRiskyCommandLine(line: string): boolean {
  let found = false;
  function visit(node: SyntaxNode) {
    found ||= node.type === "Script" && "errors" in node && Boolean(node.errors?.length);
    found ||= node.type === "Command" && isRiskyCommand(wordsOf(node));
    if (!found) forEachChild(node, visit);
  }
  visit(parse(line));
  return found;
}

/** The command as it was meant, without the shell that an agent starts for it. */
export function withoutShell(command: string): string {
  const [statement, ...more] = parse(command).commands;
  if (statement?.command.type !== "Command" || more.length > 0) return command;
  const words = wordsOf(statement.command);
  const name = nameOf(words[0]);
  const script = words.findIndex((word) => /^(-[a-z]*c|-command|\/c)$/i.test(word)) + 1;
  const isWrapped = script > 0 && script === words.length - 1;
  return (isWrapped && (SHELL.test(name) || WINDOWS_SHELL.test(name)) && words[script]) || command;
}
