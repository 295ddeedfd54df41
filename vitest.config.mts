import { resolve } from "node:path";
import { defineConfig } from "vitest/config";

const alias = { "@": resolve(import.meta.dirname, "src") };

// Tests wait for what they need, and a busy machine takes its time. The limits only end what hangs;
// a whole story may take far longer than any of its waits.
const limits = {
  testTimeout: 180_000,
  hookTimeout: 180_000,
  expect: { poll: { timeout: 30_000 } },
};

// From version 25 on, Node has a `localStorage` of its own, which hides that of the page in a test.
const noStorage = "--no-experimental-webstorage";

export default defineConfig({
  test: {
    silent: "passed-only",
    projects: [
      {
        resolve: { alias },
        test: {
          ...limits,
          name: "unit",
          include: ["{src,dev}/**/*.test.{ts,tsx}"],
          globalSetup: "dev/testing/temporaryFolder.ts",
          setupFiles: "dev/testing/react.ts",
          execArgv: process.allowedNodeEnvironmentFlags.has(noStorage) ? [noStorage] : [],
        },
      },
      {
        resolve: { alias },
        // Each file starts the client once; they share the development service's ports.
        test: {
          ...limits,
          name: "e2e",
          include: ["e2e/**/*.test.ts"],
          globalSetup: "e2e/setup.ts",
          setupFiles: "e2e/sampleData.ts",
          fileParallelism: false,
        },
      },
    ],
  },
});
