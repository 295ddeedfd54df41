import { isTextLetGo, onPageLeft } from "@/renderer/kit/leaving";
import type { Store } from "@/renderer/kit/store";
import { recordOrNull } from "./serviceRecords";
import { memberSignal } from "./session/memberScope";
import { createOwnedStore } from "./session/ownedStore";

/**
 * What is typed on the screen and not saved yet, by the names of its records. It outlasts what ends
 * without a question: a session, or the page in a crash or with the computer.
 */
const edits = createOwnedStore<Record<string, unknown>>(() => ({}), {
  key: "zavik.desktop.interruptedEdits",
  check: (value) => recordOrNull(value) ?? undefined,
  formOfEach: (edit) => edit,
});

/** The edit of one record: as it was interrupted, if it was, and as it goes on. */
export function openEdit<Edit>(name: string) {
  const own = edits.present();
  const member = memberSignal();
  const keep = (edit: Edit | null) =>
    own.set(({ [name]: _, ...others }) => (edit ? { ...others, [name]: edit } : others));
  const drop = () => keep(null);

  /** Keeps what `read` finds after each change, until the user leaves the screen. */
  function follow(typing: Pick<Store<unknown>, "subscribe">, read: () => Edit | null) {
    const keepLatest = () => keep(read());
    const onSessionEnd = () => isTextLetGo() && drop();
    keepLatest();
    const end = typing.subscribe(keepLatest);
    member.addEventListener("abort", onSessionEnd);
    const endPage = onPageLeft(drop);
    return () => {
      end();
      member.removeEventListener("abort", onSessionEnd);
      endPage();
      if (!member.aborted) drop();
    };
  }

  return { found: own.get()[name] as Edit | undefined, follow };
}
