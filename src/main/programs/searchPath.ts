import { homedir, userInfo } from "node:os";
import { delimiter, join } from "node:path";
import { runProgram } from "./programs";

const onWindows = process.platform === "win32";

/** Where Homebrew, npm, the installers of many tools and Windows itself put their programs. */
const usualFolders = onWindows
  ? [
      join(process.env.APPDATA ?? homedir(), "npm"),
      join(process.env.LOCALAPPDATA ?? homedir(), "cursor-agent"),
      join(homedir(), ".local", "bin"),
      // Some installers cut the path off, and with it the programs that end others or name the computer.
      join(process.env.SystemRoot ?? "C:\\Windows", "System32"),
    ]
  : [
      "/opt/homebrew/bin",
      "/usr/local/bin",
      join(homedir(), ".npm-global", "bin"),
      join(homedir(), ".local", "bin"),
    ];

/**
 * Version managers take their time in the shell's own files. Some lock files of theirs meanwhile, and
 * one that is killed then holds up every terminal of the user for a minute.
 */
const SHELL_LIMITS = { timeoutMs: 10_000, maxOutputBytes: 1_048_576 };

/** Stands around each variable, since many shells greet their user and values may have many lines. */
const MARK = "\x1e";
const PRINT_VARIABLES = `awk 'BEGIN { for (name in ENVIRON) printf "\\036%s=%s", name, ENVIRON[name]; printf "\\036" }'`;

const foldersOf = (path = "") => path.split(delimiter).filter(Boolean);

/** The variables that programs get when they are called in a terminal. */
async function askLoginShell(): Promise<NodeJS.ProcessEnv> {
  const shell = process.env.SHELL || userInfo().shell;
  if (onWindows || !shell) return {};
  // Version managers are set up in the files that only an interactive shell reads.
  const args = ["-i", "-l", "-c", PRINT_VARIABLES];
  const { stdout } = await runProgram(shell, args, { cwd: homedir(), ...SHELL_LIMITS });
  const told = stdout.split(MARK).slice(1, -1);
  return Object.fromEntries(told.map((each) => each.split(/=(.*)/s)));
}

/** What the user has set up for terminals, such as the keys and addresses of coding agents. */
let terminalVariables: NodeJS.ProcessEnv = {};

async function extendSearchPath() {
  // The Dock does not say, as macOS' terminal does, that texts are UTF-8: names of files and what is
  // copied would be spoiled.
  if (process.platform === "darwin" && !process.env.LANG) process.env.LC_CTYPE ??= "UTF-8";
  const own = foldersOf(process.env.PATH);
  const { PATH, PWD, ...variables } = await askLoginShell().catch((error): NodeJS.ProcessEnv => {
    console.warn("[search-path] the login shell does not answer:", error);
    return {};
  });
  terminalVariables = variables;
  const shells = foldersOf(PATH);
  // What the shell does not know was set for this very start, and comes first. Else its order counts.
  const special = own.filter((folder) => !shells.includes(folder));
  process.env.PATH = [...new Set([...special, ...shells, ...usualFolders])].join(delimiter);
}

let known: Promise<void> = Promise.resolve();

/**
 * A client that is started from the Dock or a menu gets a short search path, without the folders of
 * the user's own programs. They are added while the client goes on to start.
 */
export function completeSearchPath(): void {
  known = extendSearchPath();
}

/** Comes before a program is started by its name alone. */
export const untilSearchPathIsKnown = (): Promise<void> => known;

/** For the user's own coding agents, which find here what they find in a terminal. */
export async function terminalEnvironment(): Promise<NodeJS.ProcessEnv> {
  await known;
  return { ...terminalVariables, ...process.env };
}
