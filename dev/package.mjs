// `npm run package`: builds the client and makes the installer for this system.
import { build, installPackages, run } from "./setup.mjs";

installPackages();
build();
run("npx", ["electron-builder", ...process.argv.slice(2)]);
