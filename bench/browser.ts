import { existsSync } from "node:fs";

const chromium = "/usr/bin/chromium";

/** The browser that the client is held against: Debian's, elsewhere the one that is installed. */
export const browser = existsSync(chromium) ? { executablePath: chromium } : { channel: "chrome" };
