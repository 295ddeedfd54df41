const anyOf = (...patterns: RegExp[]) => `(${patterns.map(({ source }) => source).join("|")})`;

const DATABASE = /(database|db(mate)?|ecto|flyway|migrat(e|ion)|pg|schema|sql)/;
const EMPTIED =
  /(clean|destroy|down(grade)?|drop|fresh|purge|redo|refresh|reset|revert|rollback|schema:load|truncate\w*|undo|wipe)/;

/** SQL, and how frameworks make a database anew, take it back or run code on it. */
const LOSES_DATA = anyOf(
  new RegExp(`${DATABASE.source}[-:. _]?${EMPTIED.source}`),
  /(drop|flush|reset|truncate)[-_ ]?(all|column|database|db|keyspace|schema|table)/,
  /delete\s+from|drizzle-kit push --force|fixtures:load|manage\.py flush/,
  /ra(ils|ke) db:(seed:replant|setup)|rails (c|runner)/,
  /--(accept-data-loss|force-reset|no-backup)/,
);

/** Whoever is told these words deletes, works with other rights or runs what no file holds. */
const HARMFUL = [
  // Programs, by their whole names.
  /(?<![\w.-])(s?rm|shred|unlink|rimraf|del-cli|remove-(az\w+|item)|dd(?= \w+=)|mk(e2)?fs(\.\w+)?|wipefs|diskpart|g?sudo|run0|doas|su|pkexec|runas)(\.(cmd|exe))?(?![\w./-])/i,
  // Windows' own, which are common words elsewhere than in a command's place.
  /(^|[\n;&|({]) *(clc|clear-(content|disk|recyclebin)|del|erase|format \w:|format-volume|iex|invoke-expression|rd|ri)(?![\w./-])/i,
  // Whole disks of macOS, and Linux with all its files within Windows.
  /(?<![\w.-])(diskutil .*(delete|erase|partition|reformat|zero)|wsl --unregister)/i,
  new RegExp(`(?<![\\w-])${LOSES_DATA}(?![\\w./-])`, "i"),
];

/** Pods come back by themselves. */
const DELETES = /[ :]delete (?!-- |po(ds?)?([ /]|$))/;

/** So do these programs when they are also told the second. */
const HARMFUL_WHEN_TOLD: [program: RegExp, order: RegExp][] = [
  // It deletes by itself, or runs what only the shell knows.
  [/(?<![\w.-])(find|hadoop|hdfs) /, / -(delete|rmr?|(exec|ok)(dir)? \S*\$)/],
  // PowerShell calls a method of each file so.
  [/(^|[\n;&|({]) *(%|foreach(-object)?) /i, /delete/i],
  // A copy is to be like its original, or a folder goes with all that it holds.
  [/(?<![\w.-])(aws|robocopy|rsync) /i, / (--(del|remove)|rb |\/(mir|mov|purge))/i],
  [/(?<![\w.-])rmdir /i, / (\/s|-r)/i],
  // It resets the branch like Git, with all that nobody has committed.
  [/(?<![\w.-])gh /, / (checkout|co) .*(-f|--force) /],
  // The volumes of containers hold databases.
  [
    /(?<![\w.-])(docker|podman)[ -]/,
    / (down|prune)( -\S+| \w+)* (-v|--volumes)| volume (prune|remove)/,
  ],
  // Clusters, also where another shell is told.
  [/(?<![\w.-])(colima|kind|kubectl|minikube) /, DELETES],
  [/(?<![\w.-])aws /, / (delete|terminate)-(?<! --?[\w-]+ \w+-)/],
  // These ask for a word by themselves, and stop without it.
  [/destroy |pulumi down /, / (-f|-y|--confirm|--force|--yes|--?auto-approve) |\ny/],
  // Databases, by their own tools.
  [/(?<![\w.-])(alembic|ef database update|goose|migrate) /, / (0|down(grade)?|reset|zero) /],
  [
    /(?<![\w-])(psql|pg_restore|mysql\w*|mariadb(-admin)?|mongo\w*|(redis|valkey)-cli)(?![\w-])/i,
    /(?<!\w)((del|drop|truncate)\s|(delete|drop|remove)\w*\()|--clean /i,
  ],
];

/** What is longer might hold up the whole client until it is judged. */
const MAX_LENGTH = 100_000;

/** Whether a text that a command may run, or hand on to somebody who does, throws something away. */
export const isHarmful = (text: string): boolean =>
  text.length > MAX_LENGTH ||
  HARMFUL.some((each) => each.test(text)) ||
  HARMFUL_WHEN_TOLD.some(([program, order]) => program.test(text) && order.test(text));

/** The words of these are texts and names, whatever they say. All others may run theirs. */
const TEXT_TAKERS = anyOf(
  /basename|cat|cd|cut|date|diff|dirname|echo|[efz]?grep|fd(?!.* (-\w*[xX]|--exec))|file|head/,
  /jq|ls|mkdir|(apply_)?patch/,
  /printf(?! -v)|realpath|rg(?!.* --pre[ =])|sort|stat|tail|tee|touch|type|wc|which/,
  /(add|set)-content|out-file|select-string|write-(host|output)/,
  /(bun|cargo|npm|pnpm|yarn) (add|config delete|i|install|pkg|remove|rm|uninstall|unlink)/,
  /(python[\d.]* -m )?(alembic revision|flask db (migrate|revision)|pytest)/,
  /((bun|npm|pnpm|yarn) (exec |run )?)?(jest|playwright test|vitest)/,
  /(bun|cargo|npm|pnpm|yarn) (run )?test|pm2 delete/,
  /gh(?!( -R \S+| [a-z]+)* (alias|checkout|co|delete) )/,
  // Git starts other programs itself, also at the other end, and takes the beginnings of options.
  /git( --no-pager| -C \S+| -c user\.\S+)* (?!bisect|clone( .*)? -|config|difftool|rebase|send-email|submodule)(?!.* (--(e|rece|u)|ext::))\w\S*/,
);
const TAKES_ONLY_TEXT = new RegExp(`^${TEXT_TAKERS}( |$)`);

/**
 * The order to delete what is kept elsewhere, such as a database, whichever program takes it. It stands
 * behind the names of other orders alone, and before what is deleted: else it is a value or a name.
 */
const ORDERS_DELETION = new RegExp(
  `^\\S+( -\\S+| [a-z][\\w:/-]*)*${DELETES.source}(?<! --?[\\w-]+ [\\w:]*delete )|^\\w+ \\w+ (Delete|Terminate)[A-Z]`,
);

/** These tables tell words by the blanks between them. */
const inWords = (name: string, args: string[]) =>
  [name, ...args.map((arg) => arg.replace(/\s/g, "_"))].join(" ");

/** What a program like that is told does no harm. */
export const takesOnlyText = (name: string, args: string[]): boolean =>
  TAKES_ONLY_TEXT.test(inWords(name, args));

export const ordersDeletion = (name: string, args: string[]): boolean =>
  ORDERS_DELETION.test(inWords(name, args));
