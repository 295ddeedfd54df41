import { setImmediate } from "node:timers/promises";
import { getDefaultEnvironment } from "@modelcontextprotocol/sdk/client/stdio.js";
import { deserializeMessage, serializeMessage } from "@modelcontextprotocol/sdk/shared/stdio.js";
import type { Transport } from "@modelcontextprotocol/sdk/shared/transport.js";
import { linesOf } from "../../outputLines";
import { startProgram } from "../../programs";
import type { DesktopMcpServerEntry } from "./config";

/**
 * Starts a server program and speaks with it over its standard streams. The SDK's own transport
 * ends only the program itself, not what that has started, as npx does with the real server.
 */
export function startServerProgram({ command, args, env, cwd }: DesktopMcpServerEntry): Transport {
  const program = startProgram(command, args, {
    cwd,
    // The host's own environment may hold keys that are none of the server's business.
    env: { ...getDefaultEnvironment(), ...env },
  });

  async function receive() {
    for await (const line of linesOf(program.stdout)) {
      try {
        transport.onmessage?.(deserializeMessage(line));
      } catch {
        // Many servers print a stray line now and then.
      }
    }
  }

  const transport: Transport = {
    async start() {
      receive().catch(transport.close);
      program.stderr.resume();
      const close = () => transport.onclose?.();
      program.ended.then(close, close);
      // By then a program that cannot be started has told why.
      await Promise.race([program.ended, setImmediate()]);
    },
    async send(message) {
      program.stdin.write(serializeMessage(message));
    },
    async close() {
      program.stdin.end();
      await program.stop();
    },
  };
  return transport;
}
