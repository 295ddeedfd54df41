import { createHash } from "node:crypto";
import { beforeEach, expect, test } from "vitest";
import { clientOf, setSwitches } from "../testClient";

const linyue = clientOf("linyue");

beforeEach(() => setSwitches({ reset: true }));

test("a save on an old version is refused with the current one, and can be forced", async () => {
  const { document } = (await linyue.runtime("GET /v1/documents/by-slug/handbook")).body;
  const save = (body: object) => linyue.runtime(`PATCH /v1/documents/by-id/${document.id}`, body);
  const first = await save({ body: "第一版", expectedUpdatedAt: document.updatedAt });
  expect(first.status).toBe(200);
  for (const expectedUpdatedAt of [document.updatedAt, ""]) {
    const late = await save({ body: "第二版", expectedUpdatedAt });
    expect([late.status, late.body.currentUpdatedAt]).toEqual([409, first.body.document.updatedAt]);
  }
  expect((await save({ body: "第二版" })).body.document.body).toBe("第二版");
});

test("drafts show to their author alone", async () => {
  const folder = async (client: typeof linyue, query = "") =>
    (await client.runtime(`GET /v1/documents/browse?folderId=auroraroot${query}`)).body;
  await linyue.runtime("POST /v1/documents", { title: "新草稿", folderId: "auroraroot" });
  const titles = ({ documents }: { documents: { title: string }[] }) =>
    documents.map(({ title }) => title);
  expect(titles(await folder(linyue))).not.toContain("新草稿");
  expect(titles(await folder(linyue, "&includeDrafts=true"))).toContain("新草稿");
  expect(titles(await folder(clientOf("suqing"), "&includeDrafts=true"))).not.toContain("新草稿");
});

test("uploads: size, kind and digest are checked, and the file comes back", async () => {
  const upload = (content: Uint8Array<ArrayBuffer>, type: string, sha256?: string) => {
    const form = new FormData();
    form.set("file", new File([content], "图.png", { type }));
    form.set("sha256", sha256 ?? createHash("sha256").update(content).digest("hex"));
    return linyue.web("POST /api/documents/handbook/images", form);
  };
  const small = new Uint8Array([1, 2, 3]);
  expect((await upload(new Uint8Array(5 * 1024 * 1024 + 1), "image/png")).body).toEqual({
    error: "文件过大",
  });
  expect((await upload(small, "application/zip")).status).toBe(400);
  expect((await upload(small, "image/png", "00")).status).toBe(400);
  const { image } = (await upload(small, "image/png")).body;
  expect((await linyue.web(`GET ${image.url}/?size=small`)).body).toBe("\u0001\u0002\u0003");
});
