import { expect, test } from "vitest";
import { DesktopHttpError } from "@/renderer/client/http";
import { getDesktopHttpFailure } from "./cardCalls";

test.each([
  [new DesktopHttpError(409, '{"error":"该请求已处理。"}'), 409, { error: "该请求已处理。" }],
  [new DesktopHttpError(410, "draft expired"), 410, { error: "draft expired" }],
  [new DesktopHttpError(502, "<html><h1>Bad gateway</h1></html>"), 502, { error: "请求失败" }],
  [new DesktopHttpError(500, ""), 500, {}],
  [new Error("未登录"), 0, { error: "未登录" }],
])("a card learns from %s why its call has failed", (error, status, body) => {
  expect(getDesktopHttpFailure(error)).toEqual({ status, body });
});
