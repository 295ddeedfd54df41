// `npm run bench`: runs every measurement beside this file and fails when one is over its limit.
import { readdirSync } from "node:fs";
import { createRequire } from "node:module";
import { startDevelopmentService } from "../dev/developmentService.mjs";
import { build, setUp } from "../dev/setup.mjs";

setUp();
build();
await startDevelopmentService();

// From here on, TypeScript can be loaded.
process.env.TSX_TSCONFIG_PATH = "tsconfig.base.json";
await import("tsx");
const load = createRequire(import.meta.url);

let failed = false;
for (const file of readdirSync("bench").filter((name) => name.endsWith(".bench.ts"))) {
  const { name, limit, measure } = load(`./${file}`);
  const ratio = await measure();
  const isOver = ratio > limit;
  console.log(`${isOver ? "✗" : "✓"} ${name}: ${ratio.toFixed(2)}, at most ${limit}`);
  failed ||= isOver;
}
process.exit(failed ? 1 : 0);
