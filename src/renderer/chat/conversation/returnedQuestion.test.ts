import { expect, test } from "vitest";
import { withoutQuestion } from "./returnedQuestion";

const file = (id: string) => ({ id, fileName: id, mimeType: "text/plain", url: `/${id}` });
const [its, since] = [file("its"), file("since")];

test.each([
  ["run date", "run date", "", [since]],
  ["run date", "run date\n\nThen tell me", "Then tell me", [since]],
  ["run date", "run date +%Y", "run date +%Y", [its, since]],
  ["run date", "Then tell me", "Then tell me", [its, since]],
  ["", "What is in it?", "What is in it?", [since]],
])(
  "once %j is answered after all, %j leaves %j to be asked",
  (asked, written, text, attachments) => {
    const question = { text: asked, attachments: [its] };
    const left = withoutQuestion(question, { text: written, attachments: [its, since] });
    expect(left).toEqual({ text, attachments });
  },
);
