import { spawn } from "node:child_process";
import { once } from "node:events";
import { win32 } from "node:path";

/** As one word for a POSIX shell. */
const quoteForTerminal = (token: string) => `'${token.replaceAll("'", "'\\''")}'`;

export function terminalCommand(
  [program, ...args]: [string, ...string[]],
  platform: NodeJS.Platform = process.platform,
): [string, ...string[]] {
  switch (platform) {
    case "darwin": {
      const line = [program, ...args].map(quoteForTerminal).join(" ");
      const script = `tell application "Terminal" to do script ${JSON.stringify(line)}`;
      return ["osascript", "-e", script];
    }
    case "win32":
      // The window finds the program as the client did. A folder with blanks, brackets or "&" in its
      // name would not get through both shells.
      return ["cmd.exe", "/c", "start", "cmd.exe", "/k", win32.basename(program), ...args];
    default:
      return ["x-terminal-emulator", "-e", program, ...args];
  }
}

/** Opens a window in which the user goes on with a program. It stays when the client ends. */
export async function openCommandInSystemTerminal(command: [string, ...string[]]): Promise<void> {
  const [terminal, ...args] = terminalCommand(command);
  const child = spawn(terminal, args, { detached: true, stdio: "ignore" });
  // macOS tells only at the end whether it has let the client do this. Elsewhere, that may be the end
  // of the terminal itself.
  const outcome = process.platform === "darwin" ? "exit" : "spawn";
  const [exitCode = 0] = await once(child, outcome).catch(() => [1]);
  if (exitCode !== 0) {
    throw new Error(
      `无法打开系统终端，请在终端手动运行 / No terminal could be opened. Run this command in one: ${command.join(" ")}`,
    );
  }
  child.unref();
  // There, the new window stays behind the client.
  if (process.platform === "darwin") spawn("open", ["-a", "Terminal"]).on("error", () => {});
}
