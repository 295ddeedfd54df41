// `npm run package`: builds the client and makes the installer for this system.
import { build, installPackages, run } from "./setup.mjs";

const addresses = ["VITE_API_BASE_URL", "VITE_WEB_BASE_URL", "VITE_SERVICE_DOMAIN"];
const missing = addresses.filter((name) => !process.env[name]);
if (missing.length > 0) {
  console.error(
    `A package is made for one service. Please set ${missing.join(", ")} (see README.md).`,
  );
  process.exit(1);
}
installPackages();
build();
run("npx", ["electron-builder", ...process.argv.slice(2)]);
