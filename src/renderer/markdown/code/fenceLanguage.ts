const LANGUAGE_ALIASES: Record<string, string> = {
  ts: "typescript",
  tsx: "tsx",
  js: "javascript",
  jsx: "jsx",
  yml: "yaml",
  sh: "bash",
  shell: "bash",
  zsh: "bash",
  py: "python",
  rb: "ruby",
  rs: "rust",
  md: "markdown",
  "c++": "cpp",
  cs: "csharp",
  golang: "go",
};

export const isPlainTextFenceLanguage = (name: string) => name === "text";

export function normalizeExplicitLanguage(written: string | null | undefined) {
  const name = written?.trim().toLowerCase();
  if (!name || name === "text" || name === "plaintext") return null;
  return Object.hasOwn(LANGUAGE_ALIASES, name) ? LANGUAGE_ALIASES[name] : name;
}

function isJson(text: string) {
  if (!/^[[{]/.test(text)) return false;
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

const isBash = (text: string) =>
  /^#!\/bin\/(?:ba)?sh\b/m.test(text) ||
  (/^(?:export\s+)?[A-Za-z_]\w*=/.test(text) &&
    /\b(?:curl|pnpm|npm|docker|kubectl|grep|chmod)\b/.test(text));

const isPython = (text: string) =>
  /^[^\S\n]*(?:def\s+\w+\s*\(|(?:import|from)\s+\w)/m.test(text) &&
  /\b(?:self|elif|__\w+__)\b|\bprint\(\w/.test(text);

const TYPES =
  "string|number|boolean|void|null|undefined|never|unknown|any|Buffer|Promise|Record|Array|Readonly";

const signs: [language: string, isWritten: (text: string) => boolean][] = [
  ["json", isJson],
  ["bash", isBash],
  ["sql", (text) => /^[^\S\n]*(?:select|insert|update|delete|create|alter|with)\s/im.test(text)],
  ["python", isPython],
  ["markup", (text) => /<[A-Za-z][\w-]*[\s>/]/.test(text) && /<\/[A-Za-z]/.test(text)],
  [
    "typescript",
    (text) =>
      new RegExp(`:\\s*(?:${TYPES})\\b`).test(text) ||
      /\b(?:interface|type|enum|implements|declare|readonly|as const)\b/.test(text) ||
      /\)\s*:[\w\s<>[\]|&{},.?]+(?:\{|=>)/.test(text),
  ],
  [
    "javascript",
    (text) => /\b(?:function|const|let|var|async|await|import|export|class)\b|\w=>\w/.test(text),
  ],
];

/** Guesses what a code is written in. */
function inferFenceLanguage(code: string) {
  const text = code.trim();
  return (text && signs.find(([, isWritten]) => isWritten(text))?.[0]) || "text";
}

/** The language to colour a code in, and whether it is a guess. */
export function resolveFenceLanguage(explicit: string | null | undefined, code: string) {
  const known = normalizeExplicitLanguage(explicit);
  const language = known ?? inferFenceLanguage(code);
  return { language, inferred: !known && !isPlainTextFenceLanguage(language) };
}
