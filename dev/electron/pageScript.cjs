const { readFileSync } = require("node:fs");
const copy = require("./copy.cjs");
const page = require("./page.cjs");

const functions = [...Object.values(copy), ...Object.values(page)].join("\n");
const { platform, versions } = process;
const processOfPage = { platform, versions, env: {}, type: "renderer", contextIsolated: true };

/** What runs in every frame before its own scripts; the preload script only in the page itself. */
function pageScript(preloadFile) {
  const preload = preloadFile
    ? `runPreload(function (require, module, exports, process) {${readFileSync(preloadFile, "utf8")}
      }, ${JSON.stringify(processOfPage)}, tellHost);`
    : "";
  return `(() => {
    ${functions}
    const binding = window.__toHost;
    delete window.__toHost;
    const tellHost = (...message) => binding(JSON.stringify(message));
    reportNewWindows(tellHost);
    if (window !== window.top) return;
    actAsElectron(tellHost);
    ${preload}
  })();`;
}

module.exports = { pageScript };
