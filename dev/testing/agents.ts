import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Every script can say records to the host and hear its answers, one JSON object a line. */
const PRELUDE = `
const lines = require("node:readline").createInterface({ input: process.stdin });
const heard = lines[Symbol.asyncIterator]();
const hear = async () => JSON.parse((await heard.next()).value);
const say = (record) => process.stdout.write(JSON.stringify(record) + "\\n");
const args = process.argv.slice(2);
`;

/** The only folder on PATH, so that no agent of the developer's own is started. */
const folder = mkdtempSync(join(tmpdir(), "zavik-agents-"));
process.env.PATH = folder;

/** Installs a program that plays a coding agent. */
export function installAgent(command: string, script: string): void {
  const program = `#!${process.execPath}\n${PRELUDE}(async () => {${script}})();\n`;
  writeFileSync(join(folder, command), program, { mode: 0o755 });
}
