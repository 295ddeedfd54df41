import { expect, test } from "vitest";

// Imports leave the ending off, and macOS and Windows ignore the case of letters.
test("no two modules have names that only endings or the case of letters tell apart", () => {
  const spellings = new Map<string, string>();
  for (const file of Object.keys(import.meta.glob("/{src,dev,e2e,bench}/**/*.{ts,tsx}"))) {
    const name = file.replace(/\.tsx?$/, "");
    const key = name.toLowerCase();
    expect(name).toBe(spellings.get(key) ?? name);
    spellings.set(key, name);
  }
});
