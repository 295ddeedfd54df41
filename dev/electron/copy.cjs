// Values travel between page and host as JSON. What JSON would spoil is sent as
// `{ $copied: <kind>, value }`. Both functions run on either side.

function pack(value) {
  if (value === undefined) return { $copied: "undefined" };
  if (typeof value === "number" && !Number.isFinite(value)) {
    return { $copied: "number", value: String(value) };
  }
  if (value === null || typeof value !== "object") return value;
  if (value instanceof Date) return { $copied: "date", value: value.getTime() };
  if (value instanceof Uint8Array) {
    const text = value.toBase64?.() ?? Buffer.from(value).toString("base64");
    return { $copied: "bytes", value: text };
  }
  if (Array.isArray(value)) return value.map(pack);
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, pack(item)]));
}

function unpack(value) {
  if (value === null || typeof value !== "object") return value;
  if (Array.isArray(value)) return value.map(unpack);
  switch (value.$copied) {
    case "undefined":
      return undefined;
    case "number":
      return Number(value.value);
    case "date":
      return new Date(value.value);
    case "bytes":
      return (
        Uint8Array.fromBase64?.(value.value) ?? new Uint8Array(Buffer.from(value.value, "base64"))
      );
  }
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, unpack(item)]));
}

/** The text of a copy. Like Electron, refuses what cannot be copied, such as functions. */
function toText(value) {
  let copy;
  try {
    copy = structuredClone(value);
  } catch {
    throw new Error("An object could not be cloned.");
  }
  return JSON.stringify(pack(copy));
}

function fromText(text) {
  return unpack(JSON.parse(text));
}

module.exports = { fromText, pack, toText, unpack };
