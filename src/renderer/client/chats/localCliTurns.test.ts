import { expect, test } from "vitest";
import { DesktopHttpError } from "../http";
import { parseLocalCliTurnError } from "./localCliTurns";

const offline = "请打开并保持 Desktop 在线 / Please open Desktop and keep it online";

test.each([
  [
    new DesktopHttpError(503, '{"error":"offline"}'),
    { kind: "host_offline", status: 503, detail: '{"error":"offline"}' },
  ],
  [new DesktopHttpError(409, ""), { kind: "concurrent", status: 409 }],
  [
    new DesktopHttpError(500, "boom\nagain"),
    { kind: "unknown", status: 500, detail: "boom\nagain" },
  ],
  [new Error(`Refused: ${offline}`), { kind: "host_offline", detail: `Refused: ${offline}` }],
  ["no reply", { kind: "unknown", detail: "no reply" }],
])("a turn that fails with %s", (error, reason) => {
  expect(parseLocalCliTurnError(error)).toEqual(reason);
});
