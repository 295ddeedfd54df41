const { createHash } = require("node:crypto");
const net = require("node:net");

/**
 * One instance for each user and data folder: a socket in Linux's abstract name space, which
 * goes with its process and so never looks taken after a crash.
 */
const socketName = (userData) => {
  const owner = createHash("sha256").update(`${process.getuid()} ${userData}`).digest("hex");
  return `\0${owner}`;
};

/** Takes the lock, or answers false. `onSecondInstance` gets arguments and folder of later starts. */
function takeLock(userData, onSecondInstance) {
  const server = net.createServer({ allowHalfOpen: true }, (socket) => {
    let text = "";
    socket.on("data", (data) => {
      text += data;
    });
    socket.on("end", () => {
      socket.end("noted");
      const { argv, cwd } = JSON.parse(text);
      onSecondInstance(argv, cwd);
    });
    socket.on("error", () => {});
  });
  server.on("error", () => {});
  // Node binds such a socket at once, so the outcome is known when listen() returns.
  server.listen(socketName(userData));
  server.unref();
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
