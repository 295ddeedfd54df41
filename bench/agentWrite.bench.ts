import { writeFileSync } from "node:fs";
import { open } from "node:fs/promises";
import { join } from "node:path";
import { writeWorkspaceFile } from "../src/main/runtime/workspace/tools";
import { callTool, longText, timeOf, workspace } from "./agentTools";
import { compare } from "./compare";

export const name = "The longest file that an agent writes, to a plain write that survives a crash";
export const limit = 2.5;

const args = { relativePath: "write.txt", content: longText, mode: "overwrite" };

async function writeDirectly() {
  const file = await open(join(workspace, "direct.txt"), "w");
  await file.writeFile(longText);
  await file.sync();
  await file.close();
}

export function measure() {
  writeFileSync(join(workspace, args.relativePath), "");
  return compare(
    () => timeOf(() => callTool(writeWorkspaceFile, args)),
    () => timeOf(writeDirectly),
  );
}
