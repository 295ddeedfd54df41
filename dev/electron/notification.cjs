const { execFile } = require("node:child_process");
const { EventEmitter } = require("node:events");

class Notification extends EventEmitter {
  constructor({ title = "", body = "" }) {
    super();
    this.title = title;
    this.body = body;
  }

  static isSupported() {
    return Boolean(process.env.DBUS_SESSION_BUS_ADDRESS);
  }

  show() {
    const args = ["--action=default=Open", "--wait", this.title, this.body];
    this.shown = execFile("notify-send", args, (_error, output) => {
      if (output.trim() === "default") this.emit("click", {});
    });
  }

  close() {
    this.shown?.kill();
  }
}

module.exports = { Notification };
