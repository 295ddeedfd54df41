import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  secureStoreClearAuth,
  secureStoreDelete,
  secureStoreGet,
  secureStoreSet,
} from "./secureStore";

const system = vi.hoisted(() => ({ folder: "", keyring: "gnome_libsecret" }));

vi.mock("node:fs", { spy: true });
vi.mock("electron", () => ({
  app: { getPath: () => system.folder },
  safeStorage: {
    isEncryptionAvailable: () => system.keyring !== "",
    getSelectedStorageBackend: () => system.keyring,
    encryptString: (text: string) => Buffer.from(`locked:${[...text].reverse().join("")}`),
    decryptString: (data: Buffer) => {
      const [mark, text = ""] = data.toString().split(":");
      if (mark !== "locked") throw new Error("wrong key");
      return [...text].reverse().join("");
    },
  },
}));

const file = () => join(system.folder, "secure-tokens.json");
const stored = () => JSON.parse(readFileSync(file(), "utf8"));

beforeEach(() => {
  system.folder = mkdtempSync(join(tmpdir(), "secure-store-"));
  system.keyring = "gnome_libsecret";
  vi.spyOn(process, "platform", "get").mockReturnValue("linux");
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

afterEach(() => {
  vi.restoreAllMocks();
  rmSync(system.folder, { recursive: true });
});

test("signing out forgets the session and nothing else", () => {
  secureStoreSet("zavik.desktop.accessToken", "token");
  secureStoreSet("zavik.desktop.refreshToken", "refresh");
  secureStoreSet("zavik.desktop.hostIdentity", "identity");
  expect(secureStoreGet("zavik.desktop.accessToken")).toBe("token");
  expect(readFileSync(file(), "utf8")).not.toContain("token");

  secureStoreClearAuth();
  expect(Object.keys(stored())).toEqual(["zavik.desktop.hostIdentity"]);
  secureStoreDelete("absent");
  expect(secureStoreGet("zavik.desktop.hostIdentity")).toBe("identity");
  expect(readdirSync(system.folder)).toEqual(["secure-tokens.json"]);
});

test("a disk without room for a second file keeps nobody signed in", () => {
  for (const key of ["zavik.desktop.refreshToken", "other"]) secureStoreSet(key, "value");
  vi.mocked(renameSync).mockImplementationOnce(() => {
    throw new Error("ENOSPC");
  });
  secureStoreClearAuth();
  expect(Object.keys(stored())).toEqual(["other"]);
});

test("reads what earlier releases wrote, and nothing that it cannot decrypt", () => {
  writeFileSync(
    file(),
    JSON.stringify({ old: { plain: "text" }, foreign: { enc: btoa("other:x") }, broken: null }),
  );
  expect(["old", "foreign", "broken", "absent"].map(secureStoreGet)).toEqual([
    "text",
    null,
    null,
    null,
  ]);
  expect(console.warn).toHaveBeenCalledTimes(1);
  expect(() => secureStoreSet("old", "")).toThrow("secureStoreSet: invalid value for key old");
  expect(secureStoreGet("old")).toBe("text");
});

test.each(["", "basic_text"])("without a keyring (%j) values last for the run only", (keyring) => {
  secureStoreSet("key", "older");
  secureStoreSet("other", "stays");
  system.keyring = keyring;
  expect(secureStoreGet("key")).toBeNull();
  secureStoreSet("key", "value");
  expect(secureStoreGet("key")).toBe("value");
  expect(Object.keys(stored())).toEqual(["other"]);

  system.keyring = "gnome_libsecret";
  secureStoreSet("key", "safe again");
  expect(secureStoreGet("key")).toBe("safe again");
});

test("a file that is not JSON counts as empty, one that cannot be used is left alone", () => {
  writeFileSync(file(), "{ broken");
  expect(secureStoreGet("key")).toBeNull();
  secureStoreSet("key", "value");
  expect(Object.keys(stored())).toEqual(["key"]);

  rmSync(file());
  mkdirSync(file());
  expect(() => secureStoreGet("key")).toThrow("EISDIR");
  secureStoreSet("key", "renewed");
  expect(secureStoreGet("key")).toBe("renewed");
  expect(readdirSync(system.folder)).toEqual(["secure-tokens.json"]);
});
