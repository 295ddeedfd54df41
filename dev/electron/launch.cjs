// Stands in for Electron's program in tests, and on Linux also where that cannot be had: runs the
// host script under Node and draws its windows with Chromium.
//
//   electron [options] <folder or script> [arguments]
//
// DEV_KEYRING      the key for safeStorage in place of the system's keyring; "off" for none
// DEV_COLOR_SCHEME "dark" for a system that prefers dark colours
// DEV_HEADLESS     keeps the windows out of sight although there is a display
// DEV_BUTTONS_LEFT tells the page of window buttons at its left, as many pixels wide
const Module = require("node:module");
const path = require("node:path");

const resolve = Module._resolveFilename;
Module._resolveFilename = function (request, ...rest) {
  const ours = request === "electron" || request === "electron/main";
  return ours ? path.join(__dirname, "index.cjs") : resolve.call(this, request, ...rest);
};

process.versions.electron = require("electron/package.json").version;
process.type = "browser";
process.defaultApp = true;

// Electron reports a rejection that nobody handled, where Node would end.
process.on("unhandledRejection", (error) => console.error("(unhandled rejection)", error));

const given = process.argv.slice(2);
process.argv = [path.join(__dirname, "electron"), ...given];

const preloaded = [];
let inspectorPort;
let entry = ".";
for (let i = 0; i < given.length; i++) {
  const argument = given[i];
  if (argument === "-r" || argument === "--require") {
    preloaded.push(given[++i]);
  } else if (argument.startsWith("--inspect")) {
    inspectorPort = Number(argument.split("=")[1] ?? 9229);
  } else if (!argument.startsWith("-")) {
    entry = argument;
    break;
  }
}

require("./app.cjs").app.start(path.resolve(entry));
if (inspectorPort !== undefined) require("node:inspector").open(inspectorPort);
for (const file of preloaded) require(path.resolve(file));
Module._load(path.resolve(entry), null, true);

// An error that nobody has caught ends no Electron that has started. Node's own HTTP client throws some
// that way when a request is given up.
process.on("uncaughtException", (error) => console.error("(uncaught exception)", error));
// Whoever has started it has gone, and would never end it.
for (const output of [process.stdout, process.stderr]) output.on("error", () => process.exit(1));
