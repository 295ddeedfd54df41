interface PublishedRoot {
  owner: string;
  root: string;
}

let published: PublishedRoot | null = null;

/** The focused chat pane tells the folder that relative file links start from; none for blank. */
export function setDesktopWorkspaceRoot(root: string | null, owner: string) {
  const trimmed = root?.trim();
  published = trimmed ? { owner, root: trimmed } : null;
}

/** Does nothing when another pane has published since. */
export function clearDesktopWorkspaceRoot(owner: string) {
  if (published?.owner === owner) published = null;
}

/** The folder that a link in this element is relative to. */
export function resolveWorkspaceRootFromEventTarget(element: Element) {
  if (published) return published.root;
  const pane = element.closest("[data-workspace-root]");
  return pane?.getAttribute("data-workspace-root")?.trim() || null;
}

/** Lets the user choose a folder; null when nothing was chosen. */
export async function selectWorkspaceRoot() {
  const choice = await window.api?.workspace.selectRoot();
  return choice?.ok ? choice.rootPath : null;
}

/** The name by which a folder is shown. A whole disk may have none. */
export function workspaceRootBasename(path: string) {
  return /([^\\/]+)[\\/]*$/.exec(path)?.[1] ?? path;
}
