const { execFileSync } = require("node:child_process");
const { createCipheriv, createDecipheriv, createHash, randomBytes } = require("node:crypto");
const { app } = require("./app.cjs");

const cipher = "aes-256-gcm";

function secretTool(args, input) {
  // A locked keyring asks for its password, but the host waits only for a while.
  return execFileSync("secret-tool", args, {
    input,
    stdio: ["pipe", "pipe", "ignore"],
    timeout: 5000,
  });
}

function keyOfKeyring() {
  const entry = ["application", app.getName()];
  const lookUp = () => {
    try {
      return secretTool(["lookup", ...entry]).toString();
    } catch {
      return "";
    }
  };
  try {
    if (!lookUp())
      secretTool(["store", `--label=${entry[1]}`, ...entry], randomBytes(32).toString("hex"));
    return lookUp();
  } catch {
    return "";
  }
}

let secret;

/** The key, or null where nothing can keep one. */
function key() {
  secret ??= process.env.DEV_KEYRING ?? keyOfKeyring();
  if (secret === "" || secret === "off") return null;
  return createHash("sha256").update(secret).digest();
}

function requireKey() {
  const found = key();
  if (!found) throw new Error("Encryption is not available.");
  return found;
}

const safeStorage = {
  isEncryptionAvailable: () => key() !== null,
  getSelectedStorageBackend: () => (key() ? "gnome_libsecret" : "basic_text"),
  encryptString(text) {
    const start = randomBytes(12);
    const encryption = createCipheriv(cipher, requireKey(), start);
    const body = Buffer.concat([encryption.update(text, "utf8"), encryption.final()]);
    return Buffer.concat([start, encryption.getAuthTag(), body]);
  },
  decryptString(data) {
    const decryption = createDecipheriv(cipher, requireKey(), data.subarray(0, 12));
    decryption.setAuthTag(data.subarray(12, 28));
    return decryption.update(data.subarray(28), undefined, "utf8") + decryption.final("utf8");
  },
};

module.exports = { safeStorage };
