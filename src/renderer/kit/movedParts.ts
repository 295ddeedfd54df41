/**
 * Has React move the parts of a list without taking them out of the page, which would end what is
 * being composed in them and close what is open there.
 */
export function keepMovedParts(list: HTMLElement | null) {
  if (!list) return;
  const insertBefore = (part: Node, next: Node | null) => {
    if (part.parentNode !== list) return Node.prototype.insertBefore.call(list, part, next);
    list.moveBefore(part, next);
    return part;
  };
  Object.assign(list, { insertBefore, appendChild: (part: Node) => insertBefore(part, null) });
}
