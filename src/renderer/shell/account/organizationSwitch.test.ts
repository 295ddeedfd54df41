import { expect, test } from "vitest";
import { DesktopHttpError } from "@/renderer/client/http";
import { describeSwitchFailure } from "./organizationSwitch";

test.each([
  [new DesktopHttpError(401, ""), "登录已失效，请重新登录"],
  [new DesktopHttpError(403, ""), "组织切换失败，请重试（组织权限已变更，请刷新后重试）"],
  [new DesktopHttpError(500, "404 users"), "组织切换失败，请重试：HTTP 500: 404 users"],
  [new Error("fetch failed"), "组织切换失败，请重试：网络暂时不可用，请稍后重试"],
])("%s is told as %s", (failure, message) => {
  expect(describeSwitchFailure(failure, "zh")).toBe(message);
});
