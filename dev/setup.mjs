// What a fresh clone needs before anything runs. Only Node's own modules: no package is there yet.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { downloadSettings } from "./downloadSettings.mjs";
import { fetchElectron, usesStandIn } from "./electronProgram.mjs";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
for (const file of [".env.local", ".env"]) {
  if (existsSync(file)) process.loadEnvFile(file);
}

/** Runs a program to its end, or ends this one when it fails. */
export function run(program, args) {
  const line = [program, ...args].join(" ");
  const options = { stdio: ["ignore", "inherit", "inherit"] };
  const { status } =
    process.platform === "win32" // where npm is a script
      ? spawnSync(line, { ...options, shell: true })
      : spawnSync(program, args, options);
  if (status === 0) return;
  console.error(`This failed: ${line}`);
  process.exit(1);
}

/** Everything that the client needs to start, but for the build. */
export function setUp() {
  installPackages();
  fetchElectron();
  if (usesStandIn()) installChromium();
}

export function installPackages() {
  if (hasPackages()) return;
  console.log("Installing packages …");
  run("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"]);
}

/** Compares what npm installed with what the lock file names. */
function hasPackages() {
  const installedList = "node_modules/.package-lock.json";
  if (!existsSync(installedList)) return false;
  const packagesOf = (file) => JSON.parse(readFileSync(file, "utf8")).packages;
  const installed = packagesOf(installedList);
  return Object.entries(packagesOf("package-lock.json")).every(
    ([path, { version, optional }]) =>
      path === "" || installed[path]?.version === version || (optional && !installed[path]),
  );
}

const isInstalled = (program) => spawnSync("sh", ["-c", `command -v ${program}`]).status === 0;

/** The stand-in for Electron draws with Chromium, and the client's texts are Chinese at first. */
function installChromium() {
  const isThere = isInstalled("chromium") || isInstalled("chromium-browser");
  if (!isThere && !installs("chromium", "chromium-sandbox") && !fetchesChromium()) {
    console.error(`Please install Chromium. Where the server of Playwright's is out of reach,
PLAYWRIGHT_DOWNLOAD_HOST can name another one.`);
    process.exit(1);
  }
  if (process.platform !== "linux") return; // the others know Chinese
  const { stdout: fonts } = spawnSync("fc-list", [":lang=zh"], { encoding: "utf8" });
  if (fonts || installs("fonts-noto-cjk")) return;
  console.error("Please install a Chinese font, such as Debian's fonts-noto-cjk.");
}

/** Installs packages of the system, which root may do, and where Debian has them. */
function installs(...packages) {
  if (process.getuid?.() !== 0 || !isInstalled("apt-get")) return false;
  console.log(`Installing ${packages.join(", ")} …`);
  const apt = (...args) =>
    spawnSync("apt-get", args, { stdio: ["ignore", "ignore", "inherit"] }).status === 0;
  return apt("update") && apt("install", "--yes", "--no-install-recommends", ...packages);
}

/** Gets the one that Playwright has for every system, without anybody's password. */
function fetchesChromium() {
  const order = ["node_modules/playwright-core/cli.js", "install", "--no-shell", "chromium"];
  const options = { stdio: "inherit", env: downloadSettings() };
  return spawnSync(process.execPath, order, options).status === 0;
}

/** Builds the client unless the last build is still there and came from the same sources. */
export function build() {
  const builtFrom = ".dev/built-from";
  const result = "out/main/index.js";
  // Another build may have been made by hand, or with other settings.
  const state = () => `${digestOfSources()} ${existsSync(result) && statSync(result).mtimeMs}`;
  if (existsSync(builtFrom) && readFileSync(builtFrom, "utf8") === state()) return;
  console.log("Building the client …");
  run("npm", ["run", "--silent", "build", "--", "--logLevel=error"]);
  mkdirSync(".dev", { recursive: true });
  writeFileSync(builtFrom, state());
}

function digestOfSources() {
  const digest = createHash("sha256");
  for (const [name, value] of Object.entries(process.env).sort()) {
    if (name.startsWith("VITE_")) digest.update(`${name}=${value}\n`);
  }
  const below = (folder) =>
    readdirSync(folder, { recursive: true }).map((name) => `${folder}/${name}`);
  for (const file of [...readdirSync("."), ...below("src"), ...below("resources")].sort()) {
    if (statSync(file).isFile()) digest.update(`${file}\n`).update(readFileSync(file));
  }
  return digest.digest("hex");
}
