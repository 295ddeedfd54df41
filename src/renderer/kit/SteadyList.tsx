import { Component, createRef, type ReactNode } from "react";

/** Has the parts between one and its new place go to its other side. */
function letPass(list: HTMLElement, part: Node, next: Node | null) {
  const parts: Node[] = [...list.childNodes];
  const [from, to] = [parts.indexOf(part), next ? parts.indexOf(next) : parts.length];
  const behind = part.nextSibling;
  for (const other of parts.slice(to, from)) list.moveBefore(other, behind);
  for (const other of parts.slice(from + 1, to)) list.moveBefore(other, part);
}

/**
 * Has React move the parts of a list without taking them out of the page, which would close what is
 * open there. The part in which somebody writes stays, and those in its way go around it: a move
 * would end what is being composed there.
 */
function keepMovedParts(list: HTMLElement) {
  const insertBefore = (part: Node, next: Node | null) => {
    if (part.parentNode !== list) return Node.prototype.insertBefore.call(list, part, next);
    if (!part.contains(document.activeElement)) list.moveBefore(part, next);
    else letPass(list, part, next);
    return part;
  };
  Object.assign(list, { insertBefore, appendChild: (part: Node) => insertBefore(part, null) });
}

interface Place {
  element: Element;
  top: number;
}

const topOf = (element: Element) => element.getBoundingClientRect().top;

/** A list whose parts may change places while somebody reads or writes in them. */
export class SteadyList extends Component<{ children: ReactNode }> {
  private readonly list = createRef<HTMLUListElement>();

  override componentDidMount() {
    if (this.list.current) keepMovedParts(this.list.current);
  }

  /** Where somebody writes, or else the first part that can be seen. */
  override getSnapshotBeforeUpdate(): Place | null {
    const view = this.list.current?.closest("main");
    if (!view) return null;
    const { top, bottom } = view.getBoundingClientRect();
    const seen = [...(this.list.current?.children ?? [])].filter((part) => {
      const place = part.getBoundingClientRect();
      return place.bottom > top && place.top < bottom;
    });
    const { activeElement } = document;
    const isUsed = seen.some((part) => part.contains(activeElement));
    // Whoever looks at the top sees what is new there, unless they are writing. Parts change their
    // margins with their places, so what they hold counts.
    const element = isUsed ? activeElement : view.scrollTop > 0 && seen[0]?.firstElementChild;
    return element ? { element, top: topOf(element) } : null;
  }

  override componentDidUpdate(_props: unknown, _state: unknown, place: Place | null) {
    if (place?.element.isConnected) {
      place.element.closest("main")?.scrollBy(0, topOf(place.element) - place.top);
    }
  }

  override render() {
    return <ul ref={this.list}>{this.props.children}</ul>;
  }
}
