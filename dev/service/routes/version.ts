import { readFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { type Base, refusal } from "../call";

/** Update feeds and packages to try an update with; the folder is missing until somebody does. */
const updates = join(import.meta.dirname, "../../../.dev/updates");

export function serveVersion(runtime: Base): void {
  runtime.get("/v1/version", (call) => call.json({ version: "1.4.0" }));

  runtime.get("/v1/version/desktop/stable/:file", async (call) => {
    const bytes = await readFile(join(updates, basename(call.req.param("file")))).catch(() => null);
    if (!bytes) throw refusal(404, "没有可用的更新");
    return call.body(new Uint8Array(bytes), 200, { "Content-Type": "application/octet-stream" });
  });
}
