import { expect, test } from "vitest";
import { startTestComputer } from "../../../dev/testing/computer";
import { requireHostIdentity } from "./registration";
import { postToService, ServiceError, UnansweredError } from "./service";

const computer = await startTestComputer();

test.each([
  ["it is there", [true], 1],
  ["it is there, which is known only later", [new UnansweredError("away"), true], 1],
  ["the service refuses to tell", [new ServiceError("chat", 404, "")], 2],
])("what got no answer is posted again unless %s", async (_case, told, times) => {
  const path = "/v1/desktop/executor/local-cli/events";
  await computer.dev({ rules: [{ path, drop: "before" }] });
  const before = computer.requests(path).length;
  const answers = [...told];
  await postToService(await requireHostIdentity(), {
    name: "events",
    path,
    body: { requestId: "none", events: [] },
    signal: new AbortController().signal,
    async isTaken() {
      const answer = answers.shift();
      if (typeof answer !== "boolean") throw answer;
      return answer;
    },
  });
  expect(computer.requests(path)).toHaveLength(before + times);
});
