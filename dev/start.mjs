// `npm start`, `npm run dev` (the interface with hot reload) and `npm run service`.
import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { resolve } from "node:path";
import { restartWhenChanged, startDevelopmentService } from "./developmentService.mjs";
import { allowsSandbox, electronSettings, hasDisplay } from "./electronProgram.mjs";
import { sign } from "./key.mjs";
import { build, installPackages, setUp } from "./setup.mjs";

const [first, ...rest] = process.argv.slice(2);
if (first === "--service") {
  installPackages();
  await startService();
} else if (first === "--dev") {
  setUp();
  const service = await startServiceUnlessThere();
  if (service) restartWhenChanged(service);
  openClient(["node_modules/electron-vite/bin/electron-vite.js", "dev", "--"], rest);
} else {
  setUp();
  build();
  await startServiceUnlessThere();
  openClient(["node_modules/electron/cli.js", "."], process.argv.slice(2));
}

/** Why the service does not start, it says itself. */
function startService() {
  return startDevelopmentService().catch(() => process.exit(1));
}

async function startServiceUnlessThere() {
  const configured = process.env.VITE_API_BASE_URL || process.env.VITE_WEB_BASE_URL;
  if (configured) {
    console.log(`The client works with ${configured}.`);
    return;
  }
  if (await isServiceRunning()) console.log("A development service is running already.");
  else return startService();
}

/** Another program on the service's port does not have the key. */
async function isServiceRunning() {
  const challenge = randomUUID();
  const reply = await fetch("http://127.0.0.1:3000/__dev", {
    headers: { "X-Dev-Challenge": challenge },
    signal: AbortSignal.timeout(5000),
  }).catch(() => null);
  return reply?.headers.get("X-Dev-Proof") === sign(`proof of ${challenge}`);
}

function openClient(starter, switches) {
  if (hasDisplay()) {
    console.log("Opening the client. Closing its window only hides it; Ctrl+C ends it.");
  } else {
    console.log(`Opening the client out of sight, since there is no display. Ctrl+C ends it.
To see it, connect with "ssh -X", or run "npm start -- --remote-debugging-port=9222" and open
chrome://inspect in a Chromium that reaches this port.`);
  }
  if (!allowsSandbox()) {
    console.log("This system does not allow the client's sandbox, so it runs without.");
    switches.push("--no-sandbox");
  }
  // The installed client's own folder holds its sign-in to another service.
  switches.unshift(`--user-data-dir=${resolve(".dev/client")}`);
  const client = spawn(process.execPath, [...starter, ...switches], {
    // In a process group of its own, so that Ctrl+C reaches it once, through us.
    detached: process.platform !== "win32",
    env: { ...process.env, ...electronSettings() },
    stdio: "inherit",
  });
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.once(signal, () => client.kill());
  // A signal for npm alone ends no more than the shell between npm and us.
  const parent = process.ppid;
  setInterval(() => process.ppid === parent || client.kill(), 1000);
  client.on("exit", (code) => process.exit(code ?? 1));
}
