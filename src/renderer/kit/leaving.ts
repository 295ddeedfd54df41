import { useLayoutEffect } from "react";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { createNotice } from "./notice";
import { confirm } from "./questions";
import { createStore } from "./store";

/** One entry for each part of the screen that holds unsaved text. */
const holders = createStore<readonly object[]>([]);
/** `saved` ends the question when there is no unsaved text any longer. */
let question: { answer: Promise<boolean>; saved: AbortController } | null = null;
/** Those whose text the user loses by what is happening right now. */
let letGo: ReadonlySet<object> = new Set();

export const hasUnsavedText = () => holders.get().length > 0;

export const useHasUnsavedText = () => holders.use(({ length }) => length > 0);

/** Whether the user wants to go elsewhere, and is asked about unsaved text. */
export const isAskedToLeave = () => question !== null;

/** Whether the user wants to lose all unsaved text by what is happening right now. */
export const isTextLetGo = () =>
  letGo.size > 0 && holders.get().every((holder) => letGo.has(holder));

/** A quit begins at the host, which then asks here first. */
export function tellHostOfUnsavedText(unsaved = hasUnsavedText()) {
  window.api?.setUnsavedText(unsaved);
}

/** While `hasUnsaved` is true, nothing leads away from the screen before the user has agreed. */
export function useLeaveGuard(hasUnsaved: boolean) {
  useLayoutEffect(() => {
    if (!hasUnsaved) return;
    const holder = {};
    holders.set((others) => [...others, holder]);
    tellHostOfUnsavedText();
    return () => {
      holders.set((all) => all.filter((each) => each !== holder));
      tellHostOfUnsavedText();
      // Another part of the screen may take the text over right now.
      queueMicrotask(() => hasUnsavedText() || question?.saved.abort());
    };
  }, [hasUnsaved]);
}

/** Asks whether unsaved text may be lost, if there is any. One question answers all who ask. */
export async function mayLeave() {
  if (!hasUnsavedText()) return true;
  if (!question) {
    const saved = new AbortController();
    const answer = confirm(getDocDetailCopy(readStoredLocale()).unsavedLeave, {
      destructive: true,
      settled: saved.signal,
    }).finally(() => {
      question = null;
    });
    question = { answer, saved };
  }
  return question.answer;
}

/**
 * Leads away from what is unsaved by `act`, when it is to be lost. While `act` waits for the
 * service, the user may begin to write something else, which is not.
 */
export async function letGoBy(act: () => unknown) {
  letGo = new Set(holders.get());
  try {
    await act();
  } finally {
    letGo = new Set();
  }
}

const pageLeft = createNotice();

/** For what outlasts a page that ends unasked: the user has left this one, and lets its text go. */
export const onPageLeft = pageLeft.subscribe;

/** A page that is still there after this time has been kept open by something else. */
const LONGEST_LEAVING_MS = 30_000;

/** Ends the page by `act`, with a reload or a quit, unless unsaved text is to be kept. */
export async function leavePageBy(act: () => unknown) {
  if (!(await mayLeave())) return;
  const signal = AbortSignal.timeout(LONGEST_LEAVING_MS);
  window.addEventListener("pagehide", () => pageLeft.raise(), { signal });
  await act();
}

/** Leaves the screen, the organisation or the session by `act`, unless unsaved text is to be kept. */
export async function leaveBy(act: () => Promise<void>) {
  if (await mayLeave()) await letGoBy(act);
}
