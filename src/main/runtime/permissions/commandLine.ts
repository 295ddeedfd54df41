import { win32 } from "node:path";
import {
  type Command,
  forEachChild,
  parse,
  type Redirection,
  type SyntaxNode,
  type Word,
  type WordPart,
} from "unbash";
import { losesWork, placesAt } from "./gitLosses";
import { isHarmful, ordersDeletion, takesOnlyText } from "./harmfulWords";

/** Who reads a line. Of `cmd.exe` none is read here: it is asked about. */
export type Shell = "posix" | "powershell" | "cmd";

/** These write their words. */
const SPEAKER = /^(echo|printf|write-output)$/;

/** These run the command that stands behind their options, its variables and a time. */
const RUNNER =
  /^(builtin|busybox|command|env|eval|exec|nice|nohup|npx|poetry|run|saps|setsid|start(-process)?|stdbuf|time|timeout|trap|uv|watch|xargs)$/;
/** These run a line of its own. */
const TAKES_LINE = /^(eval|trap|watch)$/;
const BEFORE_COMMAND = /^(-.+|\w+=\S*|\d[\d.]*[smhd]?)$/s;
const RUNNER_OPTION_WITH_VALUE = /^(-[CEIVadnosuv]|--with)$/;

/** What stands for the input, or another text that no file holds. */
const INPUT = /^(-$|\/(dev|proc)\/|<\()/;

interface Interpreter {
  name: RegExp;
  /** Options whose text is run. */
  text: RegExp;
  /** Options with a value behind them. */
  valued?: RegExp;
}

/**
 * These run a file, or a text that no file holds: from their options or their input. So they do where
 * another program starts them.
 */
const INTERPRETERS: Interpreter[] = [
  { name: /^(source|\.)$/, text: INPUT },
  {
    name: /^([bd]?a|c|fi|k|tc|z)?sh$/,
    text: /^-\w*[cs]/,
    valued: /^[-+]\w*[oO]$|file$/,
  },
  { name: /^(i?python|pypy|py)w?[\d.]*$/, text: /^-\w*c/, valued: /^-[WX]$/ },
  {
    name: /^(node|nodejs|bun|tsx|ts-node)$/,
    text: /^(-[ep]+$|--(eval|print))/,
    valued: /^(-[rC]|--(conditions|env-file|import|input-type|loader|require|title))$/,
  },
  { name: /^(perl|ruby)[\d.]*$/, text: /^-[acilnpsw\d]*[eE]/, valued: /^-[Ir]$/ },
  {
    name: /^(elixir|groovy|julia|lua(jit)?|osascript|r|rscript|scala|swift)[\d.]*$/,
    text: /^-[er]/,
    valued: /^-l$/,
  },
  { name: /^php$/, text: /^-[rRBE]/, valued: /^-[cd]$/ },
  { name: /^deno$/, text: /^eval$/ },
  { name: /^(powershell|pwsh)$/, text: /^(-c|-e(?![px])|[^-])/i, valued: /^-(ep|ex\w*)$/i },
  { name: /^cmd$/, text: /^\// },
  // The consoles of frameworks.
  { name: /^(console|shell(_plus)?|tinker)$/, text: /^(-c|--execute)/ },
];
const NEEDS_NO_INPUT = /^(-[mvV]|-file|--(help|test|version))$/i;

/** Stands where only the shell knows what it gets. */
const UNKNOWN = "$";

/** Whatever the system, the paths of all systems are understood, and the sign by which zsh finds one. */
const nameOf = (program = "") =>
  win32
    .basename(program)
    .toLowerCase()
    .replace(/^=|\.(cmd|exe)$/g, "");

function runsText(args: string[], { text, valued }: Interpreter, hasInput = true) {
  for (let i = 0; i < args.length; i++) {
    const arg = args[i] ?? "";
    if (text.test(arg) || INPUT.test(arg)) return true;
    if (valued?.test(arg)) i++;
    // What stands behind a file is its own.
    else if (NEEDS_NO_INPUT.test(arg) || !/^[-+]/.test(arg)) return false;
  }
  return hasInput;
}

/** The words behind each program of this name among these, up to the next one. */
function callsOf(program: RegExp, words: string[]): string[][] {
  const calls: string[][] = [];
  for (const word of words) {
    if (program.test(nameOf(word))) calls.push([]);
    else calls.at(-1)?.push(word);
  }
  return calls;
}

/** Whether a program that is told these words may start another one that does harm. */
const startsHarm = (words: string[], hasInput: boolean) =>
  callsOf(/^git$/, words).some((call) => losesWork(call, [], false)) ||
  INTERPRETERS.some((each) =>
    callsOf(each.name, words).some((call) => runsText(call, each, hasInput)),
  );

/** The words of each command in a text that may be run. */
const commandsIn = (text: string) =>
  text.split(/[\n;&|]+/).map((command) => command.split(/[\s'"`(){}]+/));

const GOES_ELSEWHERE = /^(cd|chdir|popd|pushd|sl|\w+-location)$/;

const MAX_FOLDERS = 20;

/** Where a line may go on behind a command. It may not get there, or be back from there. */
function foldersAfter([name, target]: string[], folders: string[]): string[] {
  if (!GOES_ELSEWHERE.test(nameOf(name))) return folders;
  const others = placesAt(target, folders);
  const all = [...new Set([...folders, ...others])];
  return others.length > 0 && all.length < MAX_FOLDERS ? all : [];
}

/** Words are what a program gets in one of the folders, and its input what is known of that. */
function isRiskyCall(words: string[], folders: string[], input = ""): boolean {
  const start = words.findIndex(
    (word, i) =>
      !RUNNER.test(nameOf(word)) &&
      !BEFORE_COMMAND.test(word) &&
      !RUNNER_OPTION_WITH_VALUE.test(words[i - 1] ?? ""),
  );
  const before = words.slice(0, Math.max(start, 0));
  const [program = "", ...args] = words.slice(before.length);
  if (before.some((word) => TAKES_LINE.test(word)))
    return isRiskyLine([program, ...args].join(" "), folders);
  const name = nameOf(program);
  if (name.includes(UNKNOWN) || INPUT.test(program)) return true;
  const interpreter = INTERPRETERS.find((each) => each.name.test(name));
  if (interpreter && runsText(args, interpreter)) return true;
  // It gets further words from the input.
  if (before.some((word) => nameOf(word) === "xargs")) args.push(UNKNOWN);

  // Some options have no value with another program.
  if (isHarmful(before.join(" "))) return true;
  const places = before.some((word) => /^(-C|--chdir)/.test(word)) ? [] : folders;
  // Both take changes back in one way.
  const toldGit = name === "patch" ? ["apply", ...args] : args;
  if (/^(git|patch)$/.test(name) && losesWork(toldGit, places)) return true;
  if (takesOnlyText(name, args)) return false;
  const told = args.join(" ");
  return (
    isHarmful(`${name} ${told} \n${input}`) ||
    ordersDeletion(name, args) ||
    [args, ...commandsIn(told)].some((words) => startsHarm(words, input !== "")) ||
    commandsIn(input).some((words) => startsHarm(words, false))
  );
}

const readPart = (part: WordPart): string => {
  if (part.type === "ProcessSubstitution") return "<(";
  if ("value" in part && part.type !== "Glob") return part.value;
  if (part.type === "DoubleQuoted") return part.parts.map(readPart).join("");
  return UNKNOWN;
};

const readWord = (word: Word): string => word.parts?.map(readPart).join("") ?? word.value;

const wordsOf = ({ name, args }: Command): string[] =>
  (name ? [name, ...args] : []).map((arg) => (arg.type === "Word" ? readWord(arg) : arg.text));

function inputOf(redirection: Redirection) {
  if (redirection.type === "HereDoc") return redirection.body.text;
  return redirection.type === "HereString" ? redirection.target?.value : undefined;
}

const inputsOf = (node: Command) => node.redirects.flatMap((each) => inputOf(each) ?? []);

/** What a command hands on in a pipe, as far as the line tells. */
function outputOf(node?: SyntaxNode) {
  if (node?.type !== "Command") return [];
  const [name, ...args] = wordsOf(node);
  if (name === "yes") return ["y", ...args];
  return SPEAKER.test(nameOf(name)) ? args : inputsOf(node);
}

const namesHarm = (words: readonly Word[]) => isHarmful(words.map(readWord).join(" "));

/** Outside of quotes, as in `=(ls -a)`, or for each file as in `*(e:'ls -a':)`. An array is none. */
const RUN_BY_ZSH = /^([^'"(]|'[^']*'|"[^"]*")*([*?]|(?<![\w\]+])=)\(.*[\s$]/s;

function isRiskyNode(node: SyntaxNode, folders: string[], piped: string[] = []): boolean {
  switch (node.type) {
    case "Script":
      return "errors" in node && Boolean(node.errors?.length);
    case "Command":
      return isRiskyCall(wordsOf(node), folders, [...piped, ...inputsOf(node)].join(" "));
    // Some variables are commands, and others become one later in the line.
    case "Assignment":
      return namesHarm(node.value.type === "Word" ? [node.value] : node.value.elements);
    // Where a number or a variable is expected, the shell carries out what a text holds.
    case "TestUnary":
      return namesHarm([node.operand]);
    case "TestBinary":
      return namesHarm([node.left, node.right]);
    // Only the shell can tell what becomes of these, and some only another one than bash.
    case "Transform":
    case "Unknown":
      return true;
    case "Word":
      return RUN_BY_ZSH.test(node.text);
    default:
      return false;
  }
}

/** Only PowerShell itself can tell what these do: calls of methods, made-up names, unusual quotes. */
const POWERSHELL_HIDDEN = /[`#\u2013-\u201f]|@"|[\w')\]}]\(|(?<!&)&(?!&|\s*['\w.\\/])/;
/** With a quote in it, it might as well be a part of a text. */
const POWERSHELL_COMMENT = /(?<!\S)#[^\r\n'"\u2018-\u201f]*(?=[\r\n]|$)/g;
const POWERSHELL_TEXT =
  /@'\r?\n[\s\S]*?\n'@|'[^'\u2018-\u201b]*'|"(?:[^"`$\u201c-\u201f]|\$(?!\())*"/g;
/** These only make another text of one. */
const TEXT_METHOD =
  /(?<=[\w)'])\.(contains|endswith|indexof|replace|split|startswith|substring|to(lower|string|upper)|trim\w*)(?=\()/gi;

function isRiskyPowerShellLine(line: string, folders: string[]) {
  // Each text stands as its number in quotes until the words are told apart.
  const texts: string[] = [];
  const withoutTexts = line
    .replace(POWERSHELL_COMMENT, "")
    .replace(POWERSHELL_TEXT, (text) => `'${texts.push(text.replace(/^@?.|.@?$/g, "")) - 1}'`)
    .replace(TEXT_METHOD, " ")
    .replace(/[\d*]>&1/g, "");
  if (POWERSHELL_HIDDEN.test(withoutTexts)) return true;
  let places = folders;
  let written = "";
  return withoutTexts.split(/\$?[;\r\n(){}=]+|(?=[&|])/).some((command) => {
    const [, sign = "", call = ""] = /^\s*([&|]|\.(?!\w))?\s*(.*?)\s*$/s.exec(command) ?? [];
    const words = call
      .split(/\s+/)
      .map((word) => word.replace(/'(\d+)'/g, (_, i) => texts[i] ?? ""));
    // A value is only written, unless it is called.
    if (/^['$@-]/.test(call) && !/[&.]/.test(sign)) words.unshift("write-output");
    const isRisky = isRiskyCall(words, places, sign === "|" ? written : "");
    written = SPEAKER.test(nameOf(words[0])) ? words.slice(1).join(" ") : "";
    places = foldersAfter(words, places);
    return isRisky;
  });
}

/** Reading a line with more of them would take too long if they stood in each other. */
const MAX_SUBSTITUTIONS = 1000;

function isRiskyPosixLine(line: string, folders: string[]) {
  if (line.split(/[$<>]\(/).length > MAX_SUBSTITUTIONS) return true;
  let places = folders;
  let found = false;
  function visit(node: SyntaxNode, piped?: string[]) {
    found ||= isRiskyNode(node, places, piped);
    if (found) return;
    if (node.type === "Pipeline") {
      for (const [i, each] of node.commands.entries()) visit(each, outputOf(node.commands[i - 1]));
    } else forEachChild(node, (child) => visit(child));
    if (node.type === "Command") places = foldersAfter(wordsOf(node), places);
  }
  try {
    visit(parse(line));
    return found;
  } catch {
    // It is nested too deep.
    return true;
  }
}

function isRiskyLine(line: string, folders: string[], shell: Shell = "posix"): boolean {
  if (shell === "posix") return isRiskyPosixLine(line, folders);
  return shell === "cmd" || isRiskyPowerShellLine(line, folders);
}

/** Whether the user is asked in every mode before a program gets these words in the folder. */
export const isRiskyCommand = (words: string[], folder: string): boolean =>
  isRiskyCall(words, [folder]);

/**
 * The same for a line that a shell reads. Each command in it counts, wherever it stands, and what
 * cannot be read is no better.
 */
export const isRiskyCommandLine = (line: string, folder: string, shell?: Shell): boolean =>
  isRiskyLine(line, [folder], shell);

const SHELLS: Record<string, Shell> = {
  bash: "posix",
  dash: "posix",
  ksh: "posix",
  sh: "posix",
  zsh: "posix",
  cmd: "cmd",
  powershell: "powershell",
  pwsh: "powershell",
};

/** The line as it was meant, without the shell that an agent starts for it, and which that is. */
export function withoutShell(command: string): { line: string; shell: Shell } {
  const asItStands = { line: command, shell: "posix" } as const;
  const [start, ...more] = parse(command).commands.map((statement) => statement.command);
  if (start?.type !== "Command") return asItStands;
  if (start.prefix.length + start.redirects.length + more.length > 0) return asItStands;
  const words = [start.name, ...start.args].map((word) =>
    word?.type === "Word" ? word.value : "",
  );
  const shell = SHELLS[nameOf(words[0])];
  const line = words.at(-1);
  // With other words before it, the last one is no line, or not the only thing that runs.
  const isWrapped = /^(-noprofile )?(-l?c|-command|\/c)$/i.test(words.slice(1, -1).join(" "));
  return shell && line && isWrapped ? { line, shell } : asItStands;
}
