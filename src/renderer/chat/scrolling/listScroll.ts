import type { RefObject } from "react";
import { isMotionReduced } from "@/renderer/kit/motion";
import { glide, motions } from "./scrollMotion";

/** A scroll of more than this is the user's. */
const MOVE_PX = 2;
const FINGER_PX = 4;
/** The way to the end is offered when it is longer than this. */
const FAR_PX = 120;
/** So much of the view is left to a question whose answer begins below it. */
const LARGEST_QUESTION = 0.4;
/** What is left around a question. */
const MARGIN_PX = 16;

interface ScrollParts {
  /** The element that scrolls. */
  list: HTMLElement;
  rows: HTMLElement;
  /** Ends the list, and makes room below a short answer. */
  spacer: HTMLElement;
  /** What the user is asked, while it waits for an answer. */
  request?: RefObject<HTMLElement | null>;
  onFarFromEnd(isFar: boolean): void;
}

type Place = () => number;

/**
 * Moves a list of messages while they arrive. It keeps to the end as long as the user follows it;
 * at the start of a turn it lifts the question to the top and keeps it there while the answer
 * grows; what the user is asked it brings into view and keeps there. Whoever scrolls is left alone
 * until the next of these.
 */
export function createListScroll({ list, rows, spacer, request, onFarFromEnd }: ScrollParts) {
  /** Where the list is kept as it grows; null on the way there, and once the user has moved it. */
  let place: Place | null = null;
  let anchor: HTMLElement | null = null;
  let shownRequest: HTMLElement | null = null;
  /** There have been messages to see. */
  let isOpened = false;
  let lastTop = list.scrollTop;
  let stopGliding = () => {};
  let pending = 0;
  let isFarFromEnd = false;

  function moveTo(top: number) {
    list.scrollTop = top;
    lastTop = list.scrollTop;
  }

  function keepTo(next: Place | null) {
    stopGliding();
    place = next;
    // The browser keeps the lines in their place where nothing else does.
    list.style.overflowAnchor = next ? "none" : "";
  }

  function goTo(next: Place, motion: keyof typeof motions) {
    // Nobody has seen yet what lies on the way.
    if (!isOpened) return keepTo(next);
    keepTo(null);
    stopGliding = glide({
      motion: motions[motion],
      from: list.scrollTop,
      target: next,
      moveTo,
      onArrival: () => keepTo(next),
    });
  }

  /** Without messages, what stands in their place is read from the top. */
  function end() {
    return rows.childElementCount > 0 ? Math.max(0, list.scrollHeight - list.clientHeight) : 0;
  }

  const rowOf = (messageId: string) =>
    rows.querySelector<HTMLElement>(`[data-agent-message-id="${CSS.escape(messageId)}"]`);

  /** Where the view begins at the start of a turn: of a long question only the end is left in it. */
  function startOf(question: HTMLElement) {
    const { top, bottom } = question.getBoundingClientRect();
    return Math.max(top, bottom - list.clientHeight * LARGEST_QUESTION);
  }

  /** Where the list stands when the question is at its top. */
  function anchorTop() {
    if (!anchor) return list.scrollTop;
    const above = startOf(anchor) - list.getBoundingClientRect().top;
    return Math.min(Math.max(0, list.scrollTop + above - MARGIN_PX), end());
  }

  /** The same, but each new line is scrolled to smoothly, since somebody reads along there. */
  const news = () => end();

  /** The nearest place from which the request can be seen, or at least its end. */
  function requestTop() {
    if (!shownRequest) return list.scrollTop;
    const view = list.getBoundingClientRect();
    const { top, bottom } = shownRequest.getBoundingClientRect();
    const above = Math.min(0, top - MARGIN_PX - view.top);
    return list.scrollTop + Math.max(above, bottom + MARGIN_PX - view.bottom);
  }

  /** Earlier messages that arrive after the question have it drawn anew below them. */
  function findAnchorAgain() {
    const messageId = anchor?.dataset.agentMessageId;
    if (messageId && !anchor?.isConnected) anchor = rowOf(messageId);
  }

  /** Just as much room as the question needs to reach the top; none once it is taken back. */
  function makeRoom() {
    const content = anchor ? spacer.getBoundingClientRect().top - startOf(anchor) : Infinity;
    // What the browser has not measured yet may seem to lie below its own end.
    const room = list.clientHeight - MARGIN_PX - Math.max(0, content);
    spacer.style.height = `${Math.max(0, room)}px`;
  }

  function offerEnd() {
    pending ||= requestAnimationFrame(() => {
      pending = 0;
      // The room below a short answer is nothing to go to.
      isFarFromEnd = end() - spacer.offsetHeight - list.scrollTop > FAR_PX;
      onFarFromEnd(isFarFromEnd);
    });
  }

  const sizes = new ResizeObserver(() => {
    findAnchorAgain();
    makeRoom();
    const waiting = request?.current ?? null;
    if (waiting !== shownRequest) {
      shownRequest = waiting;
      if (shownRequest) goTo(requestTop, "toEnd");
      // Whoever has answered there sees what comes of it, also when they have read above it before.
      else if (place || !isFarFromEnd) keepTo(news);
    }
    const behavior = isMotionReduced() ? "instant" : "smooth";
    if (place === news) list.scrollTo({ top: news(), behavior });
    else if (place) moveTo(place());
    isOpened ||= rows.childElementCount > 0;
    offerEnd();
  });
  keepTo(end);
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
      if (place === end) {
        // What is unfolded grows downwards, so that its head stays under the pointer.
        const { top } = rows.getBoundingClientRect();
        rows.style.marginTop = "0";
        rows.style.marginTop = `${top - rows.getBoundingClientRect().top}px`;
      }
      keepTo(null);
      requestAnimationFrame(() => reveal(head));
    },
    passive,
  );

  let touchedAt = 0;
  list.addEventListener("wheel", ({ deltaY }) => deltaY < 0 && keepTo(null), passive);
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
      if ((touches[0]?.clientY ?? 0) - touchedAt > FINGER_PX) keepTo(null);
    },
    passive,
  );
  list.addEventListener(
    "scroll",
    () => {
      const way = list.scrollTop - lastTop;
      // A list that has become shorter also moves up, but stays at its end.
      const isUp = way < -MOVE_PX && end() - list.scrollTop > MOVE_PX;
      if (place && (isUp || (way > MOVE_PX && place !== news))) keepTo(null);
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
      anchor = row;
      rows.style.marginTop = "";
      makeRoom();
      if (!request?.current) goTo(anchorTop, "lift");
    },
    scrollToEnd() {
      keepTo(null);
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
