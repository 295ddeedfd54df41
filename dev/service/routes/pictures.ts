import type { Base, Call } from "../call";
import { drawEmblem } from "../pictures/emblems";
import { drawFace } from "../pictures/faces";

/** Drawn, and sent as SVG whatever the name ends in. */
export function servePictures(web: Base): void {
  const sendPicture = (call: Call) => {
    const name =
      call.req.path
        .split("/")
        .pop()
        ?.replace(/\.\w+$/, "") ?? "";
    return call.body(drawFace(name) ?? drawEmblem(name, call.req.query("seed")), 200, {
      "Content-Type": "image/svg+xml",
      "Cache-Control": "max-age=3600",
    });
  };
  for (const folder of ["avatars", "logos", "connector-icons", "builtin-agent-icons"]) {
    web.get(`/${folder}/*`, sendPicture);
  }
}
