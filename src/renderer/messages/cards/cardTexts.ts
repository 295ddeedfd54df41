import { useEffect } from "react";
import { recordOrNull, textOf } from "@/renderer/client/serviceRecords";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

const texts = createOwnedStore<Readonly<Record<string, string>>>(() => ({}), {
  key: "zavik.desktop.cardTexts",
  check: (stored) =>
    Object.fromEntries(
      Object.entries(recordOrNull(stored) ?? {}).map(([card, text]) => [card, textOf(text)]),
    ),
  formOfEach: (text) => text,
});

/**
 * What the user makes of the `text` in a card, and how to change it. It waits for them, the same in all
 * panes, until the card's request is decided.
 */
export function useCardText(card: string, text: string, isDecided: boolean) {
  const typed = texts.use((all) => all[card]);
  const isKept = typed !== undefined;
  useEffect(() => {
    if (isDecided && isKept) texts.set(({ [card]: _decided, ...others }) => others);
  }, [card, isDecided, isKept]);
  const type = (next: string) => texts.set((all) => ({ ...all, [card]: next }));
  return [typed ?? text, type] as const;
}
