import { useEffect, useState } from "react";
import type { AppLocale } from "@/renderer/i18n/locale";

/** "42s" or "2m05s". */
function formatExecutionElapsedSeconds(seconds: number) {
  if (seconds < 60) return `${seconds}s`;
  return `${Math.floor(seconds / 60)}m${String(seconds % 60).padStart(2, "0")}s`;
}

/** Says how long an agent has thought, in whole seconds, as far as that is known. */
export function formatThinkingDurationLabel(
  locale: AppLocale,
  isStreaming: boolean,
  seconds?: number,
) {
  if (isStreaming) {
    const elapsed = seconds === undefined ? "" : formatExecutionElapsedSeconds(seconds);
    if (locale === "en") return elapsed ? `Thinking · ${elapsed}` : "Thinking…";
    return elapsed ? `正在思考 · ${elapsed}` : "正在思考…";
  }
  if (locale !== "en") return seconds ? `思考了 ${seconds} 秒` : "思考了几秒";
  if (!seconds) return "Thought for a few seconds";
  return seconds === 1 ? "Thought for 1 second" : `Thought for ${seconds} seconds`;
}

/** How long something ran when it ran last, in whole seconds; undefined before it has ended. */
export function useElapsedSeconds(isRunning: boolean) {
  const [seconds, setSeconds] = useState<number>();
  useEffect(() => {
    if (!isRunning) return;
    const start = performance.now();
    return () => setSeconds(Math.max(1, Math.ceil((performance.now() - start) / 1000)));
  }, [isRunning]);
  return seconds;
}
