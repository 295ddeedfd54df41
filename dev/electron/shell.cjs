const { spawn } = require("node:child_process");
const { existsSync } = require("node:fs");
const path = require("node:path");
const { hasDisplay, openGuestPage } = require("./chromium.cjs");

/**
 * Lets the system open an address. The program may stay, as a browser does that was not running,
 * so only an early end tells of a failure.
 */
function openWithSystem(address) {
  return new Promise((resolve, reject) => {
    const opener = spawn("xdg-open", [address], { detached: true, stdio: "ignore" });
    opener.on("error", reject);
    opener.on("exit", (code) => {
      if (code === 0) resolve();
      else reject(new Error(`Nothing on this system opens ${address}`));
    });
    setTimeout(resolve, 3000).unref();
  });
}

const shell = {
  async openExternal(url) {
    try {
      await openWithSystem(url);
    } catch (error) {
      if (!/^https?:/.test(url)) throw error;
      await openGuestPage(url);
      const where = hasDisplay ? "in a window of the client's Chromium" : "out of sight";
      console.log(`No browser on this system opens pages. This one is open ${where}:\n${url}`);
    }
  },
  async openPath(file) {
    if (!existsSync(file)) return "Path does not exist";
    return openWithSystem(file).then(
      () => "",
      (error) => error.message,
    );
  },
  showItemInFolder(file) {
    openWithSystem(path.dirname(file)).catch(() => {});
  },
};

module.exports = { shell };
