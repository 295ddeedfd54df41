// `npm run bench`: runs every measurement beside this file and fails when one is over its limit.
// `npm run bench start` runs those whose file name begins with "start".
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startDevelopmentService } from "../dev/developmentService.mjs";
import { build, setUp } from "../dev/setup.mjs";

process.env.DEV_HEADLESS = "1";
setUp();
build();
const scratch = mkdtempSync(join(tmpdir(), "zavik-feed-"));
process.env.TMPDIR = scratch;
process.on("exit", () => rmSync(scratch, { recursive: true, force: true }));
await startDevelopmentService();

// From here on, TypeScript can be loaded.
process.env.TSX_TSCONFIG_PATH = "tsconfig.base.json";
await import("tsx");
const load = createRequire(import.meta.url);

const chosen = process.argv[2] ?? "";
const files = readdirSync("bench").filter(
  (name) => name.startsWith(chosen) && name.endsWith(".bench.ts"),
);
let failed = false;
for (const file of files) {
  const { name, limit, measure } = load(`./${file}`);
  const ratio = await measure();
  const isOver = ratio > limit;
  console.log(`${isOver ? "✗" : "✓"} ${name}: ${ratio.toFixed(2)}, at most ${limit}`);
  failed ||= isOver;
}
process.exit(failed ? 1 : 0);
