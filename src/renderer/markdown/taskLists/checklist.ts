import { useState } from "react";
import { refreshScreen } from "@/renderer/client/screenLoad";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { type AppLocale, useLocale } from "@/renderer/i18n/locale";
import { toast } from "@/renderer/kit/toast";
import { listMarkdownTaskItems, taskToggle } from "./taskLines";

/** Tasks that the reader can tick. A task is named by its place among those of the text. */
export interface InteractiveTaskLists {
  /** The task that is being saved; until it is, no other can be ticked. */
  pendingIndex: number | null;
  /** Gets -1 for a box that belongs to no task line, such as one of a numbered list. */
  onToggle(index: number, isChecked: boolean): void;
}

const LONGEST_LABEL = 80;

function buildChecklistEditSummary(label: string, locale: AppLocale) {
  return (locale === "en" ? "Checklist: " : "更新核对项：") + label.slice(0, LONGEST_LABEL);
}

/** The task that was ticked is no longer in the text, or has been ticked by somebody else. */
class StaleTaskError extends Error {}

/** Gives a text with the task ticked, whatever else others have changed in it. */
export type TickTask = (text: string) => string;

/**
 * Ticks tasks in a saved text. What is shown of it may lack its heading or its end, but has the same
 * tasks in the same order. `onPersist` shows the tick at once and rejects when it is refused.
 */
export function useInteractiveMarkdownChecklist(
  canonicalBody: string,
  onPersist: (tick: TickTask, editSummary: string) => Promise<void>,
): InteractiveTaskLists {
  const { locale } = useLocale();
  const text = getDocDetailCopy(locale);
  const [pendingIndex, setPendingIndex] = useState<number | null>(null);

  async function onToggle(index: number, isChecked: boolean) {
    if (pendingIndex !== null) return;
    const item = listMarkdownTaskItems(canonicalBody)[index];
    if (!item || item.checked === isChecked) return toast.error(text.checklistContentStale);
    const toggle = taskToggle(canonicalBody, item);
    const tick = (latest: string) => {
      const ticked = toggle(latest);
      if (ticked === null) throw new StaleTaskError();
      return ticked;
    };
    const member = memberSignal();
    setPendingIndex(index);
    try {
      await onPersist(tick, buildChecklistEditSummary(item.label, locale));
      refreshScreen();
    } catch (error) {
      if (member.aborted) return;
      const isStale = error instanceof StaleTaskError;
      toast.error(isStale ? text.checklistContentStale : text.checklistToggleFailed);
    } finally {
      setPendingIndex(null);
    }
  }

  return { pendingIndex, onToggle };
}
