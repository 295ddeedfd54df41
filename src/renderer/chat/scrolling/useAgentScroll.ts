import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { createListScroll } from "./listScroll";

/**
 * Scrolls a conversation as it grows. `turnStartId` is the question that is being answered; null
 * while no turn runs. `request` is what the user is asked meanwhile.
 */
export function useAgentScroll(
  turnStartId: string | null,
  request?: RefObject<HTMLElement | null>,
) {
  const list = useRef<HTMLDivElement>(null);
  const rows = useRef<HTMLDivElement>(null);
  const spacer = useRef<HTMLDivElement>(null);
  const scroll = useRef<ReturnType<typeof createListScroll>>(null);
  const [showFab, setShowFab] = useState(false);
  const [hasAnchor, setHasAnchor] = useState(false);
  if (turnStartId && !hasAnchor) setHasAnchor(true);

  useLayoutEffect(() => {
    if (!list.current || !rows.current || !spacer.current) return;
    const parts = { list: list.current, rows: rows.current, spacer: spacer.current, request };
    const created = createListScroll({ ...parts, onFarFromEnd: setShowFab });
    scroll.current = created;
    return created.end;
  }, [request]);

  useLayoutEffect(() => {
    if (turnStartId) scroll.current?.anchorTo(turnStartId);
  }, [turnStartId]);

  return {
    list,
    rows,
    spacer,
    showFab,
    /** A turn has begun since the conversation was opened: it stands at the top from then on. */
    hasAnchor,
    scrollToBottom: () => scroll.current?.scrollToEnd(),
  };
}
