import { resolve } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "electron-vite";

const alias = { "@": resolve(import.meta.dirname, "src") };

export default defineConfig({
  main: {
    resolve: { alias },
    build: { lib: { entry: "src/main/index.ts", formats: ["cjs"] } },
  },
  preload: {
    resolve: { alias },
    // A preload script can only require "electron", so everything else goes into the one file.
    build: { externalizeDeps: false, lib: { entry: "src/bridge/preload.ts", formats: ["cjs"] } },
  },
  renderer: {
    root: "src/renderer",
    resolve: { alias },
    plugins: [react(), tailwindcss()],
    build: {
      minify: true,
      // The page's policy admits fonts as files only.
      assetsInlineLimit: (file) => (/\.(woff2?|ttf)$/.test(file) ? false : undefined),
      rolldownOptions: { input: resolve(import.meta.dirname, "src/renderer/index.html") },
    },
  },
});
