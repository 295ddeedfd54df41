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
  part: Element;
  /** How many parts stood before it. */
  index: number;
  /** What is to stay where it is. Parts change their margins with their places, so it is in there. */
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

  /** Where somebody writes, or the part that fills most of the view, or else all that can be seen. */
  override getSnapshotBeforeUpdate(): Place[] {
    const view = this.list.current?.closest("main");
    if (!view) return [];
    const { top, bottom, height } = view.getBoundingClientRect();
    const seen = [...(this.list.current?.children ?? [])].flatMap((part, index) => {
      const place = part.getBoundingClientRect();
      const share = (Math.min(place.bottom, bottom) - Math.max(place.top, top)) / height;
      const element = part.firstElementChild;
      return element && share > 0 ? { part, index, element, top: topOf(element), share } : [];
    });
    const { activeElement } = document;
    const used = seen.find(({ part }) => part.contains(activeElement));
    if (used && activeElement) {
      return [{ ...used, element: activeElement, top: topOf(activeElement) }];
    }
    // Whoever looks at the top sees what is new there.
    if (view.scrollTop === 0) return [];
    const read = seen.find(({ share }) => share > 0.5);
    return read ? [read] : seen;
  }

  /** A part with news moves to the top, past whoever reads. They stay with one that goes down or rests. */
  override componentDidUpdate(_props: unknown, _state: unknown, places: Place[]) {
    const parts = [...(this.list.current?.children ?? [])];
    const wayDown = ({ part, index }: Place) => parts.indexOf(part) - index;
    const [place] = places
      .filter(({ element }) => element.isConnected)
      .toSorted((one, other) => wayDown(other) - wayDown(one));
    place?.element.closest("main")?.scrollBy(0, topOf(place.element) - place.top);
  }

  override render() {
    return <ul ref={this.list}>{this.props.children}</ul>;
  }
}
