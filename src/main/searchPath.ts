import { homedir, userInfo } from "node:os";
import { delimiter, join } from "node:path";
import { runProgram } from "./programs";

const onWindows = process.platform === "win32";

/** Where Homebrew, npm and the installers of many tools put their programs. */
const usualFolders = onWindows
  ? [join(process.env.APPDATA ?? homedir(), "npm"), join(homedir(), ".local", "bin")]
  : [
      "/opt/homebrew/bin",
      "/usr/local/bin",
      join(homedir(), ".npm-global", "bin"),
      join(homedir(), ".local", "bin"),
    ];

const SHELL_LIMITS = { timeoutMs: 5000, maxOutputBytes: 1_048_576 };

/** Stands before the path, since many shells greet their user. */
const MARK = "the search path follows";

const foldersOf = (path = "") => path.split(delimiter).filter(Boolean);

/** The folders that the user's programs are found in when they are called in a terminal. */
async function askLoginShell(): Promise<string[]> {
  const shell = process.env.SHELL || userInfo().shell;
  if (onWindows || !shell) return [];
  // Version managers are set up in the files that only an interactive shell reads.
  const args = ["-i", "-l", "-c", `echo '${MARK}'; printenv PATH`];
  const { stdout } = await runProgram(shell, args, { cwd: homedir(), ...SHELL_LIMITS });
  const [, told = ""] = stdout.split(`${MARK}\n`);
  return foldersOf(told.split("\n")[0]);
}

async function extendSearchPath() {
  const own = foldersOf(process.env.PATH);
  const shells = await askLoginShell().catch((error): string[] => {
    console.warn("[search-path] the login shell does not answer:", error);
    return [];
  });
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
