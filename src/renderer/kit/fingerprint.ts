import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

/** Tells a text from all others, and is short however long that is. */
export const fingerprintOf = (text: string) => bytesToHex(sha256(utf8ToBytes(text)));
