import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { startTestComputer } from "../../../../dev/testing/computer";
import { setLocalExecutorAuth } from "../localExecutor";
import { heldSignIn } from "../signIn";

const computer = await startTestComputer();

test("a cut-off call that the service knows no more does not hold up the next one", async () => {
  const path = join(computer.userDataFolder, "zavik.desktop.openTurns.json");
  const scope = { ...heldSignIn(), accessToken: undefined };
  await setLocalExecutorAuth(null);
  writeFileSync(path, JSON.stringify({ forgotten: scope, lost: scope }));
  await computer.dev({ rules: [{ path: "/v1/desktop/executor/result", status: 404 }] });
  await computer.signIn();
  expect(await computer.resultOf("lost")).toMatchObject({ ok: false });
  await computer.untilItPolls();
  expect(JSON.parse(readFileSync(path, "utf8"))).toEqual({});
});
