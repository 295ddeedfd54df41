import { writeFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { readWorkspaceFile } from "../src/main/runtime/workspace/tools";
import { callTool, longText, timeOf, workspace } from "./agentTools";
import { compare } from "./compare";

export const name = "The longest file that an agent reads, to a plain read";
export const limit = 2.5;

export function measure() {
  const path = join(workspace, "read.txt");
  writeFileSync(path, longText);
  return compare(
    () => timeOf(() => callTool(readWorkspaceFile, { relativePath: "read.txt" })),
    () => timeOf(() => readFile(path, "utf8")),
  );
}
