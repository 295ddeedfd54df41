import { glide, motions } from "./scrollMotion";

/** An upward scroll of more than this is the user's. */
const UP_PX = 2;
const FINGER_PX = 4;
/** The way to the end is offered when it is longer than this. */
const FAR_PX = 120;
/** What is left above a question at the top. */
const MARGIN_PX = 16;

interface ScrollParts {
  /** The element that scrolls. */
  list: HTMLElement;
  rows: HTMLElement;
  /** Ends the list, and makes room below a short answer. */
  spacer: HTMLElement;
  onFarFromEnd(isFar: boolean): void;
}

/**
 * Moves a list of messages while they arrive. It keeps to the end as long as the user follows it;
 * at the start of a turn it lifts the question to the top and leaves it there while the answer
 * grows. Whoever scrolls up is left alone until the next turn.
 */
export function createListScroll({ list, rows, spacer, onFarFromEnd }: ScrollParts) {
  let mode: "following" | "anchored" | "detached" = "following";
  let anchor: HTMLElement | null = null;
  /** There have been messages to see. */
  let isOpened = false;
  let lastTop = list.scrollTop;
  let stopGliding = () => {};
  let pending = 0;

  /** Without messages, what stands in their place is read from the top. */
  const end = () =>
    rows.childElementCount > 0 ? Math.max(0, list.scrollHeight - list.clientHeight) : 0;

  function moveTo(top: number) {
    list.scrollTop = top;
    lastTop = list.scrollTop;
  }

  const rowOf = (messageId: string) =>
    rows.querySelector<HTMLElement>(`[data-agent-message-id="${CSS.escape(messageId)}"]`);

  /** Where the list stands when the question is at its top. */
  function anchorTop() {
    if (!anchor) return list.scrollTop;
    const above = anchor.getBoundingClientRect().top - list.getBoundingClientRect().top;
    return Math.min(Math.max(0, list.scrollTop + above - MARGIN_PX), end());
  }

  /** Earlier messages that arrive after the question have it drawn anew below them. */
  function findAnchorAgain() {
    const messageId = anchor?.dataset.agentMessageId;
    if (!messageId || anchor?.isConnected) return false;
    anchor = rowOf(messageId);
    return anchor !== null;
  }

  /** Just as much room as the question needs to reach the top; none once it is taken back. */
  function makeRoom() {
    const start = anchor?.getBoundingClientRect().top;
    const content = start === undefined ? Infinity : spacer.getBoundingClientRect().top - start;
    spacer.style.height = `${Math.max(0, list.clientHeight - MARGIN_PX - content)}px`;
  }

  function offerEnd() {
    pending ||= requestAnimationFrame(() => {
      pending = 0;
      // The room below a short answer is nothing to go to.
      onFarFromEnd(end() - spacer.offsetHeight - list.scrollTop > FAR_PX);
    });
  }

  function detach() {
    mode = "detached";
    stopGliding();
  }

  const sizes = new ResizeObserver(() => {
    isOpened ||= rows.childElementCount > 0;
    const isBelowOthers = findAnchorAgain();
    makeRoom();
    if (mode === "following") moveTo(end());
    else if (mode === "anchored" && isBelowOthers) moveTo(anchorTop());
    offerEnd();
  });
  sizes.observe(list);
  sizes.observe(rows);

  const listening = new AbortController();
  const passive = { passive: true, signal: listening.signal };

  /** Moves up what has been unfolded as far as it would else be hidden, but never its head. */
  function reveal(head: Element) {
    if (head.ariaExpanded !== "true" || !head.parentElement) return;
    const view = list.getBoundingClientRect();
    const hidden = head.parentElement.getBoundingClientRect().bottom + MARGIN_PX - view.bottom;
    const above = head.getBoundingClientRect().top - MARGIN_PX - view.top;
    const way = Math.min(hidden, above);
    if (way > 0) moveTo(list.scrollTop + way);
  }

  list.addEventListener(
    "click",
    ({ target }) => {
      const head = (target as Element).closest("[aria-expanded]:not([aria-haspopup])");
      if (!head) return;
      if (mode === "following") {
        // What is unfolded grows downwards, so that its head stays under the pointer.
        const { top } = rows.getBoundingClientRect();
        rows.style.marginTop = "0";
        rows.style.marginTop = `${top - rows.getBoundingClientRect().top}px`;
        detach();
      }
      requestAnimationFrame(() => reveal(head));
    },
    passive,
  );

  let touchedAt = 0;
  list.addEventListener("wheel", ({ deltaY }) => deltaY < 0 && detach(), passive);
  list.addEventListener(
    "touchstart",
    ({ touches }) => {
      touchedAt = touches[0]?.clientY ?? 0;
    },
    passive,
  );
  list.addEventListener(
    "touchmove",
    ({ touches }) => {
      if ((touches[0]?.clientY ?? 0) - touchedAt > FINGER_PX) detach();
    },
    passive,
  );
  list.addEventListener(
    "scroll",
    () => {
      // A list that has become shorter also moves up, but stays at its end.
      const isUp = lastTop - list.scrollTop > UP_PX && end() - list.scrollTop > UP_PX;
      if (mode === "following" && isUp) mode = "detached";
      lastTop = list.scrollTop;
      offerEnd();
    },
    passive,
  );

  return {
    /** Lifts the question of a turn that begins to the top of the list. */
    anchorTo(messageId: string) {
      const row = rowOf(messageId);
      if (!row || row === anchor) return;
      stopGliding();
      mode = "anchored";
      anchor = row;
      rows.style.marginTop = "";
      makeRoom();
      // Nobody has seen the messages that lie above the question of a turn that runs already.
      if (!isOpened) return moveTo(anchorTop());
      stopGliding = glide({
        motion: motions.lift,
        from: list.scrollTop,
        target: anchorTop,
        moveTo,
      });
    },
    scrollToEnd() {
      detach();
      stopGliding = glide({ motion: motions.toEnd, from: list.scrollTop, target: end, moveTo });
    },
    end() {
      listening.abort();
      sizes.disconnect();
      stopGliding();
      cancelAnimationFrame(pending);
    },
  };
}
