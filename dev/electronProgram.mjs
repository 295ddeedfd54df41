import { spawnSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

const path = (name) => fileURLToPath(new URL(`../${name}`, import.meta.url));
// Remembers whether Electron's own program can be had. Delete it to try again.
const outcomeFile = path(".dev/electron");

export const hasDisplay =
  process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/** Fetches Electron's own program, once; without a display nothing but the stand-in could run. */
export function fetchElectron() {
  if (!hasDisplay || existsSync(outcomeFile)) return;
  console.log("Fetching Electron, about 120 MB …");
  const options = { stdio: "ignore", timeout: 10 * 60_000 };
  const installer = path("node_modules/electron/install.js");
  const program = path("node_modules/electron/dist/electron");
  const runs =
    spawnSync(process.execPath, [installer], options).status === 0 &&
    (process.platform !== "linux" ||
      spawnSync(program, ["-e", "0"], { env: { ELECTRON_RUN_AS_NODE: "1" } }).status === 0);
  if (!runs && process.platform !== "linux") {
    console.error("Electron could not be fetched, and nothing can take its place on this system.");
    process.exit(1);
  }
  mkdirSync(path(".dev"), { recursive: true });
  writeFileSync(outcomeFile, runs ? "own" : "stand-in");
  if (!runs) console.log("Electron cannot be had here, so Chromium draws the windows.");
}

export const usesStandIn = () =>
  !hasDisplay || !existsSync(outcomeFile) || readFileSync(outcomeFile, "utf8") !== "own";

/** The settings under which `electron`, electron-vite and Playwright start the stand-in, if need be. */
export function electronSettings() {
  if (!usesStandIn()) return {};
  const folder = path("dev/electron");
  return { ELECTRON_OVERRIDE_DIST_PATH: folder, ELECTRON_EXEC_PATH: `${folder}/electron` };
}
