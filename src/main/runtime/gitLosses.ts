import { existsSync, statSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { readFileIfThere } from "../files";
import { isInside } from "./workspace/containment";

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
    "shortlog show show-branch show-ref sparse-checkout stage status subtree symbolic-ref tag",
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
  ["grep", /^(?!.* (-\w*O|--open))/],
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

/** The commit that was left, what was fetched, and hashes are no files in any repository. */
const KNOWN_COMMIT = /^(-|origin\/.+|([A-Z]+_)?HEAD|(?=.*\d)(?=.*[a-f])[\da-f]{7,40})$/;

/** Where Git looks for a commit by its name. */
const REFS = ["refs", "refs/tags", "refs/heads", "refs/remotes", "refs/remotes/origin"];

function repositoryOf(folder: string): string {
  const repository = join(folder, ".git");
  const parent = dirname(folder);
  return existsSync(repository) || parent === folder ? repository : repositoryOf(parent);
}

/** Whether Git knows a commit by this name. Only when there is none does `checkout` look for files. */
function isCommit(name: string, folder?: string): boolean {
  const [start = ""] = name.split(/[~^]/);
  if (KNOWN_COMMIT.test(start)) return true;
  if (!folder || start.includes("..")) return false;
  try {
    const repository = repositoryOf(folder);
    const packed = readFileIfThere(join(repository, "packed-refs")) ?? "";
    return REFS.map((kind) => `${kind}/${start}`).some(
      (ref) =>
        packed.includes(` ${ref}\n`) ||
        statSync(join(repository, ref), { throwIfNoEntry: false })?.isFile(),
    );
  } catch {
    return false;
  }
}

/** The folder to which a command leads, if that is plain to see. Nobody looks outside of the first. */
export function folderWithin(folder: string | undefined, path = ""): string | undefined {
  if (!folder || !/^[^$~-][^$]*$/.test(path)) return undefined;
  const target = resolve(folder, path);
  return isInside(folder, target) ? target : undefined;
}

/**
 * Whether Git may throw away what nobody has committed, or run another program, when it is told these
 * words. So may everything that is not known here, unless they may have nothing to do with Git. Without
 * a folder, nobody knows in which repository.
 */
export function losesWork(
  words: string[],
  folder: string | undefined,
  isGitCalled: boolean,
): boolean {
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
  const place = words[start - 2] === "-C" ? folderWithin(folder, words[start - 1]) : folder;
  const [name = "", ...more] = args.filter((arg) => !/^-./.test(arg));
  return more.length > 0 || !isCommit(name, place);
}
