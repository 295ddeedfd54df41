import { execFileSync } from "node:child_process";
import { hostname } from "node:os";

/** The name that the user gave the computer in the system's settings, on macOS. */
function readMacComputerName(): string | undefined {
  try {
    const name = execFileSync("scutil", ["--get", "ComputerName"], {
      encoding: "utf8",
      timeout: 1000,
      stdio: ["ignore", "pipe", "ignore"],
    });
    return name.trim() || undefined;
  } catch {
    return undefined;
  }
}

/** A friendly name for this computer; never empty. */
export function resolveDeviceDisplayName(
  platform: NodeJS.Platform = process.platform,
  host: string = hostname(),
): string {
  const chosenName =
    platform === "darwin"
      ? readMacComputerName()
      : platform === "win32" && process.env.COMPUTERNAME?.trim();
  return chosenName || host.replace(/\.local$/i, "").trim() || host || "Host";
}
