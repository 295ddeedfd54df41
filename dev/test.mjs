// `npm test`: everything that must hold before a change is shared.
import { spawn } from "node:child_process";
import { setUp } from "./setup.mjs";

/** Runs scripts of package.json side by side; the output of each appears when it has ended. */
async function runAll(scripts) {
  const results = await Promise.all(
    Object.entries(scripts).map(([name, script]) => run(name, script)),
  );
  if (results.includes(false)) process.exit(1);
}

async function run(name, script) {
  const start = Date.now();
  const child = spawn("npm", ["run", "--silent", script], {
    stdio: ["ignore", "pipe", "pipe"],
    shell: process.platform === "win32", // where npm is a script
  });
  let output = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding("utf8").on("data", (text) => {
      output += text;
    });
  }
  const passed = (await new Promise((resolve) => child.on("close", resolve))) === 0;
  const seconds = ((Date.now() - start) / 1000).toFixed(1);
  console.log(`\n${passed ? "✓" : "✗ FAILED:"} ${name}, ${seconds} s\n${output}`);
  return passed;
}

setUp();
await runAll({ Types: "types", "Lint and format": "lint", "Unit tests": "unit", Build: "build" });
await runAll({ "End-to-end tests": "e2e" });
