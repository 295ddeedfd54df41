import { web } from "../requests";
import {
  isTrue,
  listReader,
  recordsOf,
  replyRecord,
  stringArray,
  textOf,
  trimmedText,
} from "../serviceRecords";

const readModels = listReader({ id: textOf, displayName: textOf, recommended: isTrue });

/** Whose key Cursor is asked with: one that was typed just now, or the one that the agent has. */
export interface CursorKey {
  agentId: string;
  apiKey?: string;
}

export async function listCursorModels(key: CursorKey) {
  const reply = replyRecord(await web.post("/api/cursor/models", key));
  return { models: readModels(reply.models), hint: trimmedText(reply.hint) };
}

/** The addresses of the repositories that Cursor may work on. */
export async function listCursorRepositories(key: CursorKey) {
  const reply = replyRecord(await web.post("/api/cursor/repositories", key));
  const urls = stringArray(recordsOf(reply.repositories).map(({ url }) => url));
  return { urls, hint: trimmedText(reply.hint) };
}
