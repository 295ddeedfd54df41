import { statSync } from "node:fs";
import { setImmediate, setTimeout as wait } from "node:timers/promises";
import { getDefaultEnvironment } from "@modelcontextprotocol/sdk/client/stdio.js";
import { deserializeMessage, serializeMessage } from "@modelcontextprotocol/sdk/shared/stdio.js";
import type { Transport } from "@modelcontextprotocol/sdk/shared/transport.js";
import { linesOf } from "../../programs/outputLines";
import { startProgram } from "../../programs/programs";
import type { DesktopMcpServerEntry } from "./config";

/** A server may write without end: after so much work with it the host turns to others for as long. */
const STRETCH_MS = 10;

/** Whoever asks without end and reads no answers is not answered any more. */
const MAX_UNREAD_BYTES = 8 * 1024 * 1024;

/** What of its error output is looked at, and shown, when a server has failed. */
const MAX_ERROR_OUTPUT = 4096;
const MAX_LAST_LINES = 6;

/**
 * What a server gets of the user's environment, which may hold keys that are none of its business:
 * what every program needs, the screen for those that open a window, and the way to the network.
 */
const PASSED_ON =
  /^(DISPLAY|XAUTHORITY|WAYLAND_DISPLAY|XDG_RUNTIME_DIR|(HTTPS?|ALL|NO)_PROXY|NODE_(EXTRA_CA_CERTS|USE_ENV_PROXY|USE_SYSTEM_CA)|SSL_CERT_(FILE|DIR)|(REQUESTS|CURL)_CA_BUNDLE)$/i;

interface ServerProgram extends Transport {
  /** The end of the error output. It may hold a key. */
  lastWords: () => string;
}

/** Node and Python name the error, Node with more behind it. Others, as npm, need several lines. */
function lastWordsOf(output: string): string {
  const lines = output.split("\n").filter((line) => line.trim());
  const error = lines.findLast((line) => /^\w*(Error|Exception)\b/.test(line));
  return error ?? lines.slice(-MAX_LAST_LINES).join("\n");
}

/**
 * Starts a server program and speaks with it over its standard streams. The SDK's own transport
 * ends only the program itself, not what that has started, as npx does with the real server.
 */
export function startServerProgram(
  { command, args, env, cwd }: DesktopMcpServerEntry,
  userEnvironment: NodeJS.ProcessEnv,
) {
  if (!statSync(cwd, { throwIfNoEntry: false })?.isDirectory()) {
    throw new Error(`The server's folder is missing: ${cwd}`);
  }
  const passedOn = Object.entries(userEnvironment).filter(([name]) => PASSED_ON.test(name));
  const surroundings = { ...getDefaultEnvironment(), ...Object.fromEntries(passedOn), ...env };
  const program = startProgram(command, args, { cwd, env: surroundings });

  let errors = "";
  program.stderr.setEncoding("utf8").on("data", (piece: string) => {
    errors = (errors + piece).slice(-MAX_ERROR_OUTPUT);
  });

  async function receive() {
    let worked = 0;
    for await (const line of linesOf(program.stdout)) {
      const start = performance.now();
      try {
        transport.onmessage?.(deserializeMessage(line));
      } catch {
        // Many servers print a stray line now and then.
      }
      worked += performance.now() - start;
      if (worked < STRETCH_MS) continue;
      await wait(STRETCH_MS);
      worked = 0;
    }
  }

  const transport: ServerProgram = {
    async start() {
      receive().catch(transport.close);
      const close = () => transport.onclose?.();
      program.ended.then(close, close);
      // By then a program that cannot be started has told why.
      await Promise.race([program.ended, setImmediate()]);
    },
    async send(message) {
      const isAnswer = !("method" in message);
      if (isAnswer && program.stdin.writableLength > MAX_UNREAD_BYTES) return;
      program.stdin.write(serializeMessage(message));
    },
    close: program.close,
    lastWords: () => lastWordsOf(errors),
  };
  return transport;
}
