interface PublishedRoot {
  owner: string;
  root: string;
}

let published: PublishedRoot | null = null;

/** The focused chat pane tells the folder that relative file links start from; none for blank. */
export function publishWorkspaceRoot(owner: string, root: string | null) {
  const trimmed = root?.trim();
  if (trimmed) published = { owner, root: trimmed };
  else withdrawWorkspaceRoot(owner);
}

/** Does nothing when another pane has published since. */
export function withdrawWorkspaceRoot(owner: string) {
  if (published?.owner === owner) published = null;
}

/** The folder that a link in this element is relative to. */
export function resolveWorkspaceRootFromEventTarget(element: Element) {
  if (published) return published.root;
  const pane = element.closest("[data-workspace-root]");
  return pane?.getAttribute("data-workspace-root")?.trim() || null;
}
