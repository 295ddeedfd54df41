import { web } from "../requests";
import { recordsOf, stringArray } from "../serviceRecords";

/** A model of Cursor's. */
interface CursorModel {
  id: string;
  displayName: string;
  recommended: boolean;
}

/** Whose key Cursor is asked with: one that was typed just now, or the one that the agent has. */
export interface CursorKey {
  agentId: string;
  apiKey?: string;
}

type ListReply<Name extends string> = Record<Name, unknown> & { hint?: string };

export async function listCursorModels(key: CursorKey) {
  const path = "/api/cursor/models";
  const reply = await web.post<ListReply<"models">>(path, key);
  return { models: recordsOf<CursorModel>(reply.models), hint: reply.hint?.trim() };
}

/** The addresses of the repositories that Cursor may work on. */
export async function listCursorRepositories(key: CursorKey) {
  const path = "/api/cursor/repositories";
  const reply = await web.post<ListReply<"repositories">>(path, key);
  const urls = stringArray(recordsOf(reply.repositories).map(({ url }) => url));
  return { urls, hint: reply.hint?.trim() };
}
