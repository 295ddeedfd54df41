import { spawn } from "node:child_process";
import { once } from "node:events";
import { runCommand } from "../src/main/runtime/workspace/tools";
import { callTool, timeOf, workspace } from "./agentTools";
import { compare } from "./compare";

export const name = "A command that an agent runs, to the same command started directly";
export const limit = 1.6;

/** Every system has it, and it does next to nothing. */
const command = "hostname";

const runDirectly = () => once(spawn(command, { cwd: workspace }), "close");

export const measure = () =>
  compare(
    () => timeOf(() => callTool(runCommand, { command })),
    () => timeOf(runDirectly),
  );
