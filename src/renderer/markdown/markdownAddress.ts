import type { Root } from "hast";

const SCHEME = /^[a-z][a-z0-9+.-]*:/i;
const ADMITTED = /^(?:https?:|mailto:|tel:|file:|[a-z]:[\\/])/i;
const PICTURE = /^data:image\//i;

/**
 * In a page that is itself a file, "\\\\server\\a.png" is a file of that server. Windows signs in there
 * with the user's account as soon as the picture is drawn.
 */
function isOnFileServer(address: string) {
  const page = "file:///";
  if (!URL.canParse(address, page)) return false;
  const { protocol, host, pathname } = new URL(address, page);
  return protocol === "file:" && (host !== "" || pathname.startsWith("//"));
}

/**
 * The address of a link or picture that an agent may have written: what has no scheme, the web,
 * mail, telephone and files of this computer. Of any other link only the text remains. With two
 * slashes it is one of the web.
 */
export function markdownAddress(written: string, attribute: string) {
  // On its way here a drive path has had its backslashes escaped.
  const address = /^[a-z]:%5C/i.test(written) ? written.replaceAll("%5C", "\\") : written;
  // The browser, too, overlooks blanks and control characters in a scheme.
  const read = address.replace(/[\s\p{Cc}]/gu, "");
  if (/^\/\/[^/]/.test(read)) return `https:${read}`;
  if (attribute === "src" && isOnFileServer(address)) return null;
  if (!SCHEME.test(read) || ADMITTED.test(read)) return address;
  return attribute === "src" && PICTURE.test(read) ? address : null;
}

/** Leaves a text only the addresses that it may have in these attributes. */
export function admitAddresses(nodes: Root["children"], attributes: string[]) {
  for (const node of nodes) {
    if (node.type !== "element") continue;
    for (const name of attributes) {
      const address = node.properties[name];
      if (address !== undefined) node.properties[name] = markdownAddress(String(address), name);
    }
    admitAddresses(node.children, attributes);
  }
}
