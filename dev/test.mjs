// `npm test`: everything that must hold before a change is shared.
import { spawn, spawnSync } from "node:child_process";
import { availableParallelism } from "node:os";
import { stripVTControlCharacters } from "node:util";
import { setUp } from "./setup.mjs";

/** Of all tests together. */
const counts = { passed: 0, failed: 0 };

/** Runs commands side by side. Only those that fail have more to say than that they have ended. */
async function runAll(steps) {
  const names = Object.keys(steps);
  const results = await Promise.all(names.map((name) => run(name, steps[name])));
  const failed = names.filter((_, index) => !results[index]);
  if (failed.length === 0) return;
  console.log(`✗ This failed: ${failed.join(", ")}`);
  tellCounts();
  process.exit(1);
}

const tellCounts = () => console.log(`${counts.passed} passed, ${counts.failed} failed`);

/** Adds what a command says of its tests at its end, as in "Tests  1 failed | 11 passed (12)". */
function count(output, hasPassed) {
  const [summary = ""] = /^ +Tests +\d.*$/m.exec(stripVTControlCharacters(output)) ?? [];
  const numberOf = (outcome) => Number(new RegExp(`(\\d+) ${outcome}`).exec(summary)?.[1] ?? 0);
  counts.passed += numberOf("passed");
  // What fails without a failed test, as a file that does not even load, counts as one.
  counts.failed += numberOf("failed") || (hasPassed ? 0 : 1);
}

async function run(name, command) {
  const start = Date.now();
  const child = spawn(command, { shell: true, stdio: ["ignore", "pipe", "pipe"] });
  let output = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding("utf8").on("data", (text) => {
      output += text;
    });
  }
  const passed = (await new Promise((resolve) => child.on("close", resolve))) === 0;
  count(output, passed);
  const seconds = ((Date.now() - start) / 1000).toFixed(1);
  console.log(passed ? `✓ ${name}, ${seconds} s` : `\n✗ ${name}, ${seconds} s\n${output}`);
  return passed;
}

/**
 * The service has fixed ports. Where the system gives each part of the tests a network of its own,
 * the parts run side by side.
 */
function endToEndTests() {
  const asRoot = process.getuid?.() === 0 ? "" : "--map-root-user";
  const inOwnNetwork = (command) =>
    `unshare ${asRoot} --net sh -c 'ip link set lo up && ${command}'`;
  const count = Math.floor(availableParallelism() / 2);
  if (count < 2 || spawnSync(inOwnNetwork("true"), { shell: true }).status !== 0) {
    return { "End-to-end tests": "npm run --silent e2e" };
  }
  const parts = Array.from({ length: count }, (_, index) => `${index + 1}/${count}`);
  return Object.fromEntries(
    parts.map((part) => [
      `End-to-end tests, part ${part}`,
      inOwnNetwork(`npm run --silent e2e -- --shard=${part}`),
    ]),
  );
}

if (process.platform === "win32") {
  console.error("The tests need Linux or macOS. On Windows, run them in WSL.");
  process.exit(1);
}
process.env.DEV_HEADLESS = "1";
setUp();
console.log("Checking everything, which takes some minutes …");
await runAll({
  Types: "npm run --silent types",
  "Lint and format": "npm run --silent lint",
  "Unit tests": "npm run --silent unit",
  Build: "npm run --silent build",
});
await runAll(endToEndTests());
tellCounts();
