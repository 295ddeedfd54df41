import type { DesktopPermissionMode } from "./localExecutor";

export const PERMISSION_MODES = ["normal", "auto"] as const;

export const DEFAULT_PERMISSION_MODE: DesktopPermissionMode = "auto";

/** Also understands the names that the modes had in earlier versions. */
export function migrateDesktopPermissionMode(value: unknown): DesktopPermissionMode | null {
  if (value === "default") return "normal";
  if (value === "trusted_workspace") return "auto";
  return PERMISSION_MODES.find((mode) => mode === value) ?? null;
}
