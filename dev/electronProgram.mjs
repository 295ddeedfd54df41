import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { downloadSettings } from "./downloadSettings.mjs";

const path = (name) => fileURLToPath(new URL(`../${name}`, import.meta.url));
// Says that Electron's own program is there and runs. npm removes both together.
const ownProgramRuns = path("node_modules/electron/runs");

/** Whether windows are to be seen. Tests keep them out of sight where they can. */
export function hasDisplay() {
  const { DEV_HEADLESS, DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform === "win32") return true;
  return !DEV_HEADLESS && Boolean(process.platform === "darwin" || DISPLAY || WAYLAND_DISPLAY);
}

/** Fetches Electron's own program, once; without a display nothing but the stand-in could run. */
export function fetchElectron() {
  if (!usesStandIn() || !hasDisplay()) return;
  console.log("Fetching Electron, about 120 MB …");
  if (getsElectron()) {
    writeFileSync(ownProgramRuns, "");
    return;
  }
  console.error(`Electron cannot be had. Where its server is out of reach, ELECTRON_MIRROR can name
another one.`);
  if (process.platform !== "linux") process.exit(1); // where nothing can take its place
  console.log("Chromium draws the windows this time.");
}

/** Fetches and tries the program, both in sight: the first takes its time, and either may complain. */
function getsElectron() {
  const env = { ...downloadSettings(), ELECTRON_RUN_AS_NODE: "1" };
  // Its installer knows the program by its digest, so it may trust the servers that npm trusts.
  if (process.env.npm_config_strict_ssl === "") env.NODE_TLS_REJECT_UNAUTHORIZED = "0";
  const runs = (program, ...args) =>
    spawnSync(program, args, { stdio: "inherit", env }).status === 0;
  const program = path("node_modules/electron/dist/electron");
  if (!runs(process.execPath, path("node_modules/electron/install.js"))) return false;
  return process.platform !== "linux" || runs(program, "-e", "0");
}

export const usesStandIn = () => !hasDisplay() || !existsSync(ownProgramRuns);

/** Chromium's sandbox needs an ordinary user, and on Linux name spaces that such a user can make. */
export function allowsSandbox() {
  if (process.getuid?.() === 0) return false;
  if (process.platform !== "linux") return true;
  const restriction = "/proc/sys/kernel/apparmor_restrict_unprivileged_userns";
  if (existsSync(restriction) && readFileSync(restriction, "utf8").trim() === "1") return false;
  return spawnSync("unshare", ["-Ur", "true"]).status === 0;
}

/** The settings under which `electron`, electron-vite and Playwright start the stand-in, if need be. */
export function electronSettings() {
  if (!usesStandIn()) return {};
  const folder = path("dev/electron");
  return { ELECTRON_OVERRIDE_DIST_PATH: folder, ELECTRON_EXEC_PATH: `${folder}/electron` };
}
