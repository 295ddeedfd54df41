import { createHmac, randomBytes } from "node:crypto";
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const folder = join(import.meta.dirname, "../.dev");
const file = join(folder, "key");

/**
 * The secret between the development service and those who work on the client: whoever has it may
 * let agents run commands on this computer. Made once, readable by its owner alone.
 */
export function developmentKey() {
  try {
    return readFileSync(file, "utf8");
  } catch {
    makeKey();
    return readFileSync(file, "utf8");
  }
}

/** Several may need the first key at once: it appears whole, and only once. */
function makeKey() {
  mkdirSync(folder, { recursive: true });
  const own = `${file}-${randomBytes(8).toString("hex")}`;
  writeFileSync(own, randomBytes(32).toString("hex"), { mode: 0o600 });
  try {
    linkSync(own, file);
  } catch (error) {
    if (error.code !== "EEXIST") throw error;
  } finally {
    rmSync(own);
  }
}

/** What a caller of the service's switches sends along. */
export const keyHeader = () => ({ "X-Dev-Key": developmentKey() });

/** Shows that a text comes from somebody who has the key. */
export const sign = (text) => createHmac("sha256", developmentKey()).update(text).digest("hex");
