import { useLayoutEffect } from "react";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { confirm } from "./questions";

/** One entry for each part of the screen that holds unsaved text. */
const holders = new Set<object>();
let question: Promise<boolean> | null = null;
let isLetGo = false;

export const hasUnsavedText = () => holders.size > 0;

/** Whether the user wants what is happening right now, and loses unsaved text by it. */
export const isTextLetGo = () => isLetGo;

/** A quit begins at the host, which then asks here first. */
export function tellHostOfUnsavedText(unsaved = hasUnsavedText()) {
  window.api?.setUnsavedText(unsaved);
}

/** While `hasUnsaved` is true, nothing leads away from the screen before the user has agreed. */
export function useLeaveGuard(hasUnsaved: boolean) {
  useLayoutEffect(() => {
    if (!hasUnsaved) return;
    const holder = {};
    holders.add(holder);
    tellHostOfUnsavedText();
    return () => {
      holders.delete(holder);
      tellHostOfUnsavedText();
    };
  }, [hasUnsaved]);
}

/** Asks whether unsaved text may be lost, if there is any. One question answers all who ask. */
export async function mayLeave() {
  if (!hasUnsavedText()) return true;
  question ??= confirm(getDocDetailCopy(readStoredLocale()).unsavedLeave, {
    destructive: true,
  }).finally(() => {
    question = null;
  });
  return question;
}

/** Leads away from what is unsaved by `act`, when it is to be lost. */
export async function letGoBy(act: () => unknown) {
  isLetGo = true;
  try {
    await act();
  } finally {
    isLetGo = false;
  }
}

/** Leaves the screen, the organisation or the session by `act`, unless unsaved text is to be kept. */
export async function leaveBy(act: () => Promise<void>) {
  if (await mayLeave()) await letGoBy(act);
}
