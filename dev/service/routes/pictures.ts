/*
 * Answers requests for avatars, logos and icons with SVG made or read on the spot. The last part
 * of the path, without its extension, names the picture, and three sources are tried in turn.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Base, Call } from "../call";
import { drawEmblem } from "../pictures/emblems";
import { drawFace } from "../pictures/faces";

/** The client brings these along as well. */
const agentIcons = join(import.meta.dirname, "../../../src/renderer/client/pictures/agentIcons");

/**
 * Returns undefined for a name without an icon, which lets the next source take over.
 */
function findAgentIcon(name: string): string | undefined {
  const file = join(agentIcons, `${name}.svg`);
  return existsSync(file) ? readFileSync(file, "utf8") : undefined;
}

/** Drawn, and sent as SVG whatever the name ends in. */
export function servePictures(web: Base): void {
  const sendPicture = (call: Call) => {
    // For example, "/avatars/fox.png" gives "fox", and "a.b.svg" gives "a.b", as just the last
    // extension goes.
    const name =
      call.req.path
        .split("/")
        .pop()
        ?.replace(/\.\w+$/, "") ?? "";
    // The order decides which source wins when a name is known to several; the emblem is the last
    // resort.
    const picture =
      drawFace(name) ?? findAgentIcon(name) ?? drawEmblem(name, call.req.query("seed"));
    return call.body(picture, 200, {
      "Content-Type": "image/svg+xml",
      "Cache-Control": "max-age=3600",
    });
  };
  for (const folder of ["avatars", "logos", "connector-icons", "builtin-agent-icons"]) {
    web.get(`/${folder}/*`, sendPicture);
  }
}
