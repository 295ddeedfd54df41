import { type SpawnOptions, spawn } from "node:child_process";
import { accessSync, constants, statSync } from "node:fs";
import { posix, win32 } from "node:path";
import { spawn as spawnBatch } from "cross-spawn";
import { isOnAnotherComputer } from "../files";

const onWindows = process.platform === "win32";

/** Windows would first look for a program where it is to work, and anybody may have put one there. */
const INSTALLED_ALONE = onWindows ? { NoDefaultCurrentDirectoryInExePath: "1" } : {};
Object.assign(process.env, INSTALLED_ALONE);

/** What package managers install on Windows is a batch file. */
const ENDINGS = [".com", ".exe", ".bat", ".cmd"];

/** These are no programs on Windows but built into its shell, and start no others. */
const BUILT_IN =
  /^(assoc|copy|date|del|dir|echo|erase|ftype|md|mkdir|mklink|move|path|rd|ren|rename|rmdir|set|time|type|ver|vol)$/i;

/** The paths at which a command's program may be installed, in their order. */
export function placesOf(command: string, searchPath: string, platform = process.platform) {
  const { delimiter, resolve } = platform === "win32" ? win32 : posix;
  const isWhole = platform !== "win32" || ENDINGS.includes(win32.extname(command).toLowerCase());
  return searchPath
    .split(delimiter)
    .filter(Boolean)
    .flatMap((folder) =>
      (isWhole ? [""] : ENDINGS).map((ending) => resolve(folder, command + ending)),
    );
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    // A folder may be "executed" as well, which lets one enter it. Programs of Windows' store are
    // links that cannot be looked into.
    return onWindows || statSync(path).isFile();
  } catch {
    return false;
  }
}

/** The full path of an installed program, or null. */
export const findProgram = (command: string, searchPath = process.env.PATH ?? "") =>
  placesOf(command, searchPath).find(isExecutable) ?? null;

/**
 * A word that Windows' shell takes as it is. Between two percent signs it would see a variable, whose
 * value may hold a quote. So each sign is followed by a variable that is empty.
 */
const quotedForShell = (word: string) =>
  `"${word.replaceAll('"', '""').replaceAll("%", "%%cd:~,%")}"`;

/**
 * The line that has Windows' shell carry out a command of its own. It takes no option in quotes, and
 * what follows a line break would be a command of its own.
 */
export function builtInLine(command: string, args: string[]): string {
  const line = [
    command,
    ...args.map((word) => (/^[\w./\\:*?+-]+$/.test(word) ? word : quotedForShell(word))),
  ].join(" ");
  if (/[\r\n]/.test(line)) throw new Error(`\`${command}\` takes no line breaks`);
  return `"${line}"`;
}

/** Of names that differ only in their case, Windows takes the first; the last one is meant. */
function withoutDoubles(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const names = new Map(Object.keys(env).map((name) => [name.toUpperCase(), name]));
  return Object.fromEntries([...names.values()].map((name) => [name, env[name]]));
}

export interface Surroundings {
  cwd?: string;
  env?: NodeJS.ProcessEnv;
  /** Windows: false lets a console window appear. */
  windowsHide?: boolean;
}

interface Start {
  spawn: typeof spawn;
  program: string;
  args: string[];
  options: SpawnOptions;
}

/** What is started for a command: without a path an installed program, wherever it is to work. */
export function startOf(command: string, args: string[], surroundings: Surroundings): Start {
  const options: SpawnOptions = { windowsHide: true, ...surroundings, detached: !onWindows };
  if (!onWindows) return { spawn, program: command, args, options };

  const env = withoutDoubles({ ...(surroundings.env ?? process.env), ...INSTALLED_ALONE });
  options.env = env;
  const searchPath = Object.keys(env).find((name) => name.toUpperCase() === "PATH") ?? "";
  const program = /[\\/:]/.test(command) ? command : findProgram(command, env[searchPath]);
  const needsShell = program ? !/\.(com|exe)$/i.test(program) : BUILT_IN.test(command);
  if (!needsShell) return { spawn, program: program ?? command, args, options };
  // The shell would go to Windows' own folder in its place, and work there.
  if (surroundings.cwd && isOnAnotherComputer(surroundings.cwd)) {
    throw new Error(
      `Windows 的命令行不能在网络路径中工作，请将它映射为盘符，再选择该盘符中的文件夹 / Windows' shell cannot work in a network path. Give it a drive letter, and choose the folder there: ${surroundings.cwd}`,
    );
  }
  if (program) return { spawn: spawnBatch, program, args, options };
  return {
    spawn,
    program: process.env.comspec ?? "cmd.exe",
    args: ["/d", "/e:on", "/v:off", "/s", "/c", builtInLine(command, args)],
    options: { ...options, windowsVerbatimArguments: true },
  };
}
