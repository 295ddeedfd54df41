const { EventEmitter } = require("node:events");

/** One target of Chromium, or Chromium itself: takes commands, emits the target's events. */
class Session extends EventEmitter {
  #write;
  #calls = new Map();

  constructor(write) {
    super();
    this.#write = write;
  }

  send(method, params = {}) {
    return new Promise((resolve, reject) => {
      this.#calls.set(this.#write(method, params), { method, resolve, reject });
    });
  }

  receive({ id, method, params, result, error }) {
    if (!id) return this.emit(method, params);
    const call = this.#calls.get(id);
    // The page has closed, and its calls have failed already.
    if (!call) return;
    this.#calls.delete(id);
    if (error) call.reject(new Error(`${call.method}: ${error.message}`));
    else call.resolve(result);
  }

  end() {
    for (const { method, reject } of this.#calls.values()) reject(new Error(`${method}: closed`));
    this.#calls.clear();
    this.emit("closed");
  }
}

/**
 * Speaks the DevTools protocol over the pipes of a Chromium started with
 * --remote-debugging-pipe: JSON messages, each ended by a zero byte.
 */
function connect(toChromium, fromChromium) {
  const sessions = new Map();
  let lastId = 0;

  const startSession = (sessionId) => {
    const session = new Session((method, params) => {
      toChromium.write(`${JSON.stringify({ id: ++lastId, method, params, sessionId })}\0`);
      return lastId;
    });
    sessions.set(sessionId, session);
    return session;
  };

  const endSession = (sessionId) => {
    const session = sessions.get(sessionId);
    sessions.delete(sessionId);
    session?.end();
  };

  let parts = [];
  fromChromium.on("data", (data) => {
    let start = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      const message = JSON.parse(Buffer.concat([...parts, data.subarray(start, end)]).toString());
      parts = [];
      start = end + 1;
      sessions.get(message.sessionId)?.receive(message);
    }
    if (start < data.length) parts.push(data.subarray(start));
  });
  fromChromium.on("close", () => {
    for (const sessionId of [...sessions.keys()]) endSession(sessionId);
  });
  // Chromium may end before the last command is written.
  toChromium.on("error", () => {});

  return { startSession, endSession };
}

module.exports = { connect };
