const { spawnSync } = require("node:child_process");
const { createHash } = require("node:crypto");
const { rmSync } = require("node:fs");
const net = require("node:net");

const onLinux = process.platform === "linux";

/**
 * One instance for each user and data folder: a socket in Linux's abstract name space, which
 * goes with its process and so never looks taken after a crash. On macOS a crash leaves its file.
 */
const socketName = (userData) => {
  const owner = createHash("sha256").update(`${process.getuid()} ${userData}`).digest("hex");
  return onLinux ? `\0${owner}` : `/tmp/${owner}`;
};

/** Whether the file of a socket still has a process behind it. */
function isAnswered(name) {
  const call = `require("node:net").connect(process.argv[1], process.exit)`;
  return spawnSync(process.execPath, ["-e", call, name]).status === 0;
}

/** Takes the lock, or answers false. `onSecondInstance` gets arguments and folder of later starts. */
function takeLock(userData, onSecondInstance) {
  const server = net.createServer({ allowHalfOpen: true }, (socket) => {
    let text = "";
    socket.on("data", (data) => {
      text += data;
    });
    socket.on("end", () => {
      socket.end("noted");
      if (!text) return; // from isAnswered
      const { argv, cwd } = JSON.parse(text);
      onSecondInstance(argv, cwd);
    });
    socket.on("error", () => {});
  });
  server.on("error", () => {});
  // Node binds such a socket at once, so the outcome is known when listen() returns.
  const name = socketName(userData);
  server.listen(name);
  if (!server.listening && !onLinux && !isAnswered(name)) {
    rmSync(name, { force: true });
    server.listen(name);
  }
  server.unref();
  process.on("exit", () => server.close());
  return server.listening;
}

/** Tells the instance that holds the lock about this start; resolves once it knows. */
function notifyFirstInstance(userData) {
  return new Promise((resolve) => {
    const socket = net.connect(socketName(userData), () => {
      socket.end(JSON.stringify({ argv: process.argv, cwd: process.cwd() }));
    });
    socket.on("data", resolve).on("error", resolve);
    setTimeout(resolve, 2000).unref();
  });
}

module.exports = { notifyFirstInstance, takeLock };
