import { recordOrNull } from "@/renderer/client/serviceRecords";

interface Repository {
  url: string;
  /** The branch to start from; empty for the repository's own. */
  startingRef: string;
}

/** How an agent works that hands its tasks to Cursor's cloud. */
export interface CursorCloudSettings {
  repos: Repository[];
  autoCreatePR: boolean;
  /** Empty when Cursor is to choose. */
  modelId: string;
  hasApiKey: boolean;
}

function isCursorCloudExecutorIntent(toolsConfig: unknown) {
  return recordOrNull(toolsConfig)?.executor === "cursor_cloud";
}

/** Stands in templates where an organisation's own repository belongs. */
function isPlaceholderCursorRepoUrl(url: string) {
  return /^\s*$|your-org|your-repo|example\.com/i.test(url);
}

const isTextOrMissing = (value: unknown) => value === undefined || typeof value === "string";

function readRepository(value: unknown): Repository | null {
  const { url, startingRef, prUrl } = recordOrNull(value) ?? {};
  const isSound =
    typeof url === "string" && url !== "" && isTextOrMissing(startingRef) && isTextOrMissing(prUrl);
  return isSound ? { url, startingRef: String(startingRef ?? "") } : null;
}

/** What is stored for a Cursor agent; null when it is not what such an agent needs. */
export function readCursorCloud(toolsConfig: unknown): CursorCloudSettings | null {
  const config = recordOrNull(recordOrNull(toolsConfig)?.cursorCloud);
  if (!config || !isCursorCloudExecutorIntent(toolsConfig)) return null;
  const { repos = [], model, autoCreatePR = true, hasCursorApiKey = false } = config;
  const read = Array.isArray(repos) ? repos.map(readRepository) : [null];
  const modelId = model === undefined ? "" : recordOrNull(model)?.id;
  const isModelSound = typeof modelId === "string" && (model === undefined || modelId !== "");
  const sound = read.filter((repository) => repository !== null);
  if (sound.length < read.length || !isModelSound) return null;
  if (typeof autoCreatePR !== "boolean" || typeof hasCursorApiKey !== "boolean") return null;
  return {
    repos: sound.filter(({ url }) => !isPlaceholderCursorRepoUrl(url)),
    autoCreatePR,
    modelId,
    hasApiKey: hasCursorApiKey,
  };
}

/** What the form begins with; null for an agent that works on a model endpoint. */
export function startCursorCloud(toolsConfig: unknown): CursorCloudSettings | null {
  if (!isCursorCloudExecutorIntent(toolsConfig)) return null;
  const stored = recordOrNull(recordOrNull(toolsConfig)?.cursorCloud);
  const hasApiKey = stored?.hasCursorApiKey === true;
  const nothing = { repos: [], autoCreatePR: true, modelId: "", hasApiKey };
  return readCursorCloud(toolsConfig) ?? nothing;
}

/** What is written in the rows that name a repository. */
export function namedRepositories({ repos }: CursorCloudSettings) {
  const trimmed = repos.map(({ url, startingRef }) => ({
    url: url.trim(),
    startingRef: startingRef.trim(),
  }));
  return trimmed.filter(({ url }) => url);
}

export function toolsConfigOf(settings: CursorCloudSettings) {
  const modelId = settings.modelId.trim();
  return {
    executor: "cursor_cloud",
    cursorCloud: {
      repos: namedRepositories(settings).map(({ url, startingRef }) => ({
        url,
        startingRef: startingRef || undefined,
      })),
      autoCreatePR: settings.autoCreatePR,
      model: modelId ? { id: modelId } : undefined,
    },
  };
}
