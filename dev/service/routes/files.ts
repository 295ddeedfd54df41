/*
 * Sends a stored file's bytes for each address under which a client may ask for it. One handler
 * looks the id up in the same file store whichever folder the address names, and replies with the
 * record's own MIME type.
 */
import { type Base, type Call, recordOf } from "../call";
import { store } from "../store/store";

export function serveFiles(runtime: Base, web: Base): void {
  const sendFile = (call: Call) => {
    const { bytes, mimeType } = recordOf(call, store.file, call.req.param("id"));
    return call.body(bytes, 200, { "Content-Type": mimeType });
  };
  for (const folder of [
    "/api/chat/attachments",
    "/api/documents/images",
    "/api/documents/attachments",
    "/api/images",
  ]) {
    web.get(`${folder}/:id/file`, sendFile);
  }
  web.get("/api/images/:id/preview", sendFile);
  runtime.get("/v1/media/image-assets/:id/file", sendFile);
}
