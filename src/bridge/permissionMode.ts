export const PERMISSION_MODES = ["normal", "auto"] as const;

/** "auto" asks only before what is dangerous. Any other mode asks before all that writes or runs. */
export type DesktopPermissionMode = (typeof PERMISSION_MODES)[number];

export const DEFAULT_PERMISSION_MODE: DesktopPermissionMode = "auto";

/** Also understands the names that the modes had in earlier versions. */
export function migrateDesktopPermissionMode(value: unknown): DesktopPermissionMode | null {
  if (value === "default") return "normal";
  if (value === "trusted_workspace") return "auto";
  return PERMISSION_MODES.find((mode) => mode === value) ?? null;
}
