const { execFile } = require("node:child_process");
const { EventEmitter } = require("node:events");

class Notification extends EventEmitter {
  #options;

  constructor(options) {
    super();
    this.#options = options;
  }

  static isSupported() {
    return Boolean(process.env.DBUS_SESSION_BUS_ADDRESS);
  }

  show() {
    const { title = "", body = "" } = this.#options;
    execFile("notify-send", ["--action=default=Open", "--wait", title, body], (_error, output) => {
      if (output.trim() === "default") this.emit("click", {});
    });
  }
}

module.exports = { Notification };
