import { expect, test } from "vitest";
import { imageAltFromFileName } from "@/renderer/client/pictures/pictureUpload";
import { splitAgentContinueChat } from "./continueChat";
import {
  composeCommentBody,
  extractHostedCommentImages,
  stripHostedCommentImages,
} from "./hostedImages";

const url = (id: string) => `/api/chat/attachments/${id}/file`;

test("a comment and its pictures are parted and joined again", () => {
  const images = [
    { alt: imageAltFromFileName("a[1].final.png"), url: url("a") },
    { alt: imageAltFromFileName(".png"), url: url("b") },
  ];
  const body = composeCommentBody("hi\n\n", images);
  expect(body).toBe(`hi\n![a 1 .final](${url("a")})\n![image](${url("b")})`);
  expect([stripHostedCommentImages(body), extractHostedCommentImages(body)]).toEqual([
    "hi",
    images,
  ]);
  expect(composeCommentBody(" \n", images.slice(1))).toBe(`![image](${url("b")})`);
  expect(composeCommentBody("hi\n\n", [])).toBe("hi\n\n");
  expect(stripHostedCommentImages(`hi\n\n![](${url("a")})\n\n\nbye`)).toBe("hi\n\nbye");
  expect(extractHostedCommentImages("![](/api/chat/attachments/a/preview)")).toEqual([]);
});

test.each([
  ["Done\n\n[继续对话 →](/agent?session=abc_1)  ", "Done", "abc_1"],
  ["Done\n\n[继续对话→](/agent?sessionId=abc-1)", "Done", "abc-1"],
  ["Done\n[继续对话 →](/agent?session=abc)", undefined, null],
  ["Done\n\n[继续对话 →](/agent?session=abc) Bye", undefined, null],
])("%j leads on to a chat only from its end", (written, body = written, sessionId) => {
  expect(splitAgentContinueChat(written)).toEqual({ body, sessionId });
});
