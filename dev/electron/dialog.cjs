const { execFile, spawnSync } = require("node:child_process");
const os = require("node:os");

const question = ({ message, detail, buttons }) => [
  "--question",
  "--no-markup",
  `--text=${message}\n\n${detail}`,
  `--ok-label=${buttons[0]}`,
  `--cancel-label=${buttons[1]}`,
];

const dialog = {
  /** Called with options, or with a window before them. */
  showOpenDialog(...args) {
    const { title, defaultPath, properties = [] } = args.at(-1);
    // Without a folder, zenity begins in its list of recent files, where nothing can be chosen.
    const flags = ["--file-selection", `--filename=${defaultPath ?? os.homedir()}/`];
    if (properties.includes("openDirectory")) flags.push("--directory");
    if (title) flags.push(`--title=${title}`);
    return new Promise((resolve) => {
      execFile("zenity", flags, (error, output) => {
        if (error?.code === "ENOENT") console.error("Install zenity to choose files and folders.");
        if (error) resolve({ canceled: true, filePaths: [] });
        else resolve({ canceled: false, filePaths: [output.replace(/\n$/, "")] });
      });
    });
  },

  showErrorBox(title, content) {
    console.error(`${title}: ${content}`);
    spawnSync("zenity", ["--error", "--no-markup", `--title=${title}`, `--text=${content}`]);
  },

  /** Asks a question with two answers. Where nothing can ask it, the first one holds. */
  showMessageBoxSync(_window, options) {
    return spawnSync("zenity", question(options)).status === 1 ? 1 : 0;
  },

  /** The same without waiting. Where nothing can ask it, the second one holds. */
  showMessageBox(...args) {
    return new Promise((resolve) => {
      execFile("zenity", question(args.at(-1)), (error) => resolve({ response: error ? 1 : 0 }));
    });
  },
};

module.exports = { dialog };
