const { spawnSync } = require("node:child_process");
const { createHash } = require("node:crypto");
const { rmSync } = require("node:fs");
const net = require("node:net");

/** One instance for each user and data folder: macOS allows its socket only a short name. */
const socketName = (userData) => {
  const owner = createHash("sha256").update(`${process.getuid()} ${userData}`).digest("hex");
  return `/tmp/zavik-feed-${owner}`;
};

/** Whether a process is still behind a socket. A crash leaves its file. */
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
  if (!server.listening && !isAnswered(name)) {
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
