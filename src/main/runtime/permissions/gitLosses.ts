import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { isElsewhere } from "../shownPath";

/** Git's own options that have a value behind them. */
const VALUED = /^(-[cC]|--(config-env|git-dir|namespace|work-tree))$/;

/** These read, or add to what is there, whatever they are told. */
const KEEPING = new Set(
  [
    "add archive bisect blame branch bundle cat-file check-ignore cherry clone",
    "commit config count-objects describe diff diff-files diff-index diff-tree difftool fetch",
    "flow for-each-ref format-patch fsck gc hash-object help init lfs log ls-files ls-remote",
    "ls-tree maintenance merge-base merge-tree mergetool name-rev notes pull push",
    "range-diff remote request-pull rerere rev-list rev-parse send-email",
    "shortlog show show-branch show-ref stage status subtree symbolic-ref tag",
    "update-index var verify-commit version whatchanged",
  ].flatMap((names) => names.split(" ")),
);

/** Without force, Git refuses to touch such work. */
const UNFORCED = /^(?!.* (-\w*f|--(disc|fo)))/;

/** With `--abort` or `--skip`, they take along what somebody has resolved by hand. */
const CARRIED_ON = /^(?!.* --(ab|sk))/;

/** These keep what nobody has committed, and run no other program, only when they are told so. */
const KEEPING_WHEN_TOLD = new Map([
  ["am", CARRIED_ON],
  ["apply", /^(?!.* (-\w*R|--rev))/],
  ["checkout", /^( (-[bBdlmqt]*|--(detach|merge|no-track|orphan|quiet|track)|[^-]\S*))*$/],
  ["cherry-pick", CARRIED_ON],
  ["clean", /^( -[dfqxX]+)*( -[dfqxX]*n| --dry-run)/],
  ["grep", /^(?!.* (-\w*O|--op))/],
  ["merge", CARRIED_ON],
  ["mv", UNFORCED],
  ["rebase", CARRIED_ON],
  ["reflog", /^(?! (delete|expire))/],
  ["reset", /^( (-[Nq]|--(keep|mixed|quiet|soft)?|[^-]\S*))*$/],
  ["restore", /^(?=.* (-S|--staged)( |$))( (-[Sqs]|--(quiet|source=\S+|staged)?|[^-]\S*))*$/],
  ["revert", CARRIED_ON],
  ["rm", /^.* --cached( |$)|^( (-[nqr]+|--(dry-run|ignore-unmatch|quiet)?|[^-]\S*))*$/],
  ["stash", /^($| -| (apply|branch|create|list|pop|push|save|show|store)( |$))/],
  ["submodule", UNFORCED],
  ["switch", UNFORCED],
  ["worktree", UNFORCED],
]);

function placeAt(path: string, folder: string): string | undefined {
  if (!/^[^$~-][^$]*$/.test(path) || isElsewhere(folder, path)) return undefined;
  if (process.platform !== "win32" || !path.startsWith("/")) return resolve(folder, path);
  // Git's shell for Windows writes C:/ as /c/, and has folders of its own.
  const [, drive, rest] = /^\/([a-z])(\/.*|$)/is.exec(path) ?? [];
  return drive && resolve(`${drive}:/${rest}`);
}

/**
 * Where a path leads from each of these folders; nowhere, unless that is plain to see and on this
 * computer.
 */
export function placesAt(path: string | undefined, folders: string[]): string[] {
  const places = folders.flatMap((folder) => placeAt(path ?? "", folder) ?? []);
  return places.length < folders.length ? [] : places;
}

/** Whether there may be files of this name. Only then can `checkout` throw something away. */
function mayBeFiles(name: string, folders: string[]): boolean {
  const places = placesAt(name, folders);
  return places.length === 0 || /[*:?[\\]/.test(name) || places.some((place) => existsSync(place));
}

/** Where Git works when it is told these options. */
const foldersOf = (options: string[], folders: string[]) =>
  options.reduce((places, option, i) => {
    if (option === "-C") return placesAt(options[i + 1], places);
    return /^--(git-dir|work-tree)/.test(option) ? [] : places;
  }, folders);

/**
 * Whether Git may throw away what nobody has committed, or run another program, when it is told these
 * words. So may everything that is not known here, unless they may have nothing to do with Git.
 * It works in one of the folders; without any, nobody knows which files there are.
 */
export function losesWork(words: string[], folders: string[], isGitCalled = true): boolean {
  const start = words.findIndex(
    (word, i) => !word.startsWith("-") && !VALUED.test(words[i - 1] ?? ""),
  );
  if (start < 0) return false;
  const [subcommand = "", ...args] = words.slice(start);
  const keeping = KEEPING_WHEN_TOLD.get(subcommand);
  if (!keeping) return isGitCalled && !KEEPING.has(subcommand);

  const told = args.map((arg) => ` ${arg.replace(/^$|\s/g, "_")}`).join("");
  if (!keeping.test(told)) return true;
  // With these options all names are of commits.
  const takesCommits = / (-\w*[bBdt]|--(detach|orphan|track))( |$)/.test(told);
  if (subcommand !== "checkout" || takesCommits) return false;
  const places = foldersOf(words.slice(0, start), folders);
  return args.some((arg) => !arg.startsWith("-") && mayBeFiles(arg, places));
}
