import { useRef } from "react";
import { type CursorKey, listCursorModels } from "@/renderer/client/agents/cursorCloud";
import { useLoaded } from "@/renderer/client/loading";
import { useRestingText } from "@/renderer/kit/resting";
import type { AgentFormValues } from "./agentFormValues";

export const CURSOR_UNREACHABLE = "网络异常，请稍后重试。";

type ModelList = Awaited<ReturnType<typeof listCursorModels>>;

export function cursorKeyOf({ id, cursorApiKey }: AgentFormValues): CursorKey {
  return { agentId: id, apiKey: cursorApiKey.trim() || undefined };
}

/**
 * The models that a Cursor agent can be given. While there is no list, each key that somebody types
 * is tried for one.
 */
export function useCursorModels(values: AgentFormValues) {
  const list = useRef<ModelList>(undefined);
  const load = async () => {
    list.current ??= await listCursorModels(cursorKeyOf(values));
    return list.current;
  };
  return useLoaded(
    values.cursorCloud && values.id,
    load,
    useRestingText(values.cursorApiKey.trim()),
  );
}
