import { useState } from "react";
import { useRouter } from "@/renderer/client/links/router";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { type AppLocale, useLocale } from "@/renderer/i18n/locale";
import { toast } from "@/renderer/kit/toast";
import { listMarkdownTaskItems, toggleMarkdownTaskItemAtLine } from "./taskLines";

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

/**
 * Ticks tasks in a saved text. What is shown of it may lack its heading or its end, but has the same
 * tasks in the same order. `onPersist` shows the new text at once and rejects when it is refused.
 */
export function useInteractiveMarkdownChecklist(
  canonicalBody: string,
  onPersist: (body: string, editSummary: string) => Promise<void>,
): InteractiveTaskLists {
  const { locale } = useLocale();
  const text = getDocDetailCopy(locale);
  const router = useRouter();
  const [pendingIndex, setPendingIndex] = useState<number | null>(null);

  async function onToggle(index: number, isChecked: boolean) {
    if (pendingIndex !== null) return;
    const item = listMarkdownTaskItems(canonicalBody)[index];
    const body = item && toggleMarkdownTaskItemAtLine(canonicalBody, item.lineIndex);
    if (!body || item.checked === isChecked) return toast.error(text.checklistContentStale);
    setPendingIndex(index);
    try {
      await onPersist(body, buildChecklistEditSummary(item.label, locale));
      router.refresh();
    } catch {
      toast.error(text.checklistToggleFailed);
    } finally {
      setPendingIndex(null);
    }
  }

  return { pendingIndex, onToggle };
}
