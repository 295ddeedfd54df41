import { createHash } from "node:crypto";
import { resolve } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "electron-vite";
import type { Plugin } from "vite";

/** The licences of the packages that the client is built of ask to be passed on with it. */
const license = { fileName: "licenses.md" };

const alias = { "@": resolve(import.meta.dirname, "src") };

/** The page runs no inline script but its own. The development server writes some more into it. */
const inlineScripts: Plugin = {
  name: "inline-scripts",
  transformIndexHtml: {
    order: "post",
    handler(page, { server }) {
      const hashes = [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(
        ([, script = ""]) => `'sha256-${createHash("sha256").update(script).digest("base64")}'`,
      );
      const admitted = server ? "'unsafe-inline'" : hashes.join(" ");
      return page.replace("script-src 'self'", `script-src 'self' ${admitted}`);
    },
  },
};

/** KaTeX offers each font in three formats, and Chromium takes the first. */
const smallestFonts: Plugin = {
  name: "smallest-fonts",
  enforce: "pre",
  transform: {
    filter: { id: /katex.*\.css$/ },
    handler: (css) => css.replace(/, url\([^)]+\) format\("(woff|truetype)"\)/g, ""),
  },
};

export default defineConfig({
  main: {
    resolve: { alias },
    build: { license, lib: { entry: "src/main/index.ts", formats: ["cjs"] } },
  },
  preload: {
    resolve: { alias },
    // A preload script can only require "electron", so everything else goes into the one file.
    build: { externalizeDeps: false, lib: { entry: "src/bridge/preload.ts", formats: ["cjs"] } },
  },
  renderer: {
    root: "src/renderer",
    resolve: { alias },
    plugins: [react(), tailwindcss(), inlineScripts, smallestFonts],
    build: {
      license,
      minify: true,
      // The page's policy admits fonts as files only.
      assetsInlineLimit: (file) => (file.endsWith(".woff2") ? false : undefined),
      rolldownOptions: { input: resolve(import.meta.dirname, "src/renderer/index.html") },
    },
  },
});
