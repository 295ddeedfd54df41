// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { listEventComments } from "@/renderer/client/events/eventComments";
import { getEventBySlug } from "@/renderer/client/events/events";
import { installTestHost } from "../../../../dev/testing/host";
import { mapRuntimeEventDetailToDesktop } from "../desktopEvent";
import { buildEventDetailMarkdown } from "./eventMarkdown";
import { exportDownloadBasename } from "./fileNames";
import { buildEventDetailTimeRows } from "./timeRows";

const samples = import.meta.glob<string>("./samples/*.txt", {
  eager: true,
  query: "?raw",
  import: "default",
});

beforeAll(async () => {
  const now = "2026-05-10T02:00:00.000Z";
  vi.stubEnv("TZ", "UTC");
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse(now) });
  const host = installTestHost();
  await host.dev({ reset: { now } });
  await host.signIn("linyue");
});
afterAll(() => void vi.useRealTimers());

// Others read these documents by their lines.
test.each(["notification-delay", "hundred-users"])("%s as one document", async (slug) => {
  const { event } = await getEventBySlug(slug);
  const comments = await listEventComments(event.id);
  for (const locale of ["zh", "en"] as const) {
    const text = buildEventDetailMarkdown(mapRuntimeEventDetailToDesktop(event), {
      locale,
      comments,
    });
    expect(text).toBe(samples[`./samples/${slug}.${locale}.txt`]);
  }
});

test.each([
  ["10:00:05", "10:00:50", "10:00:59", "occurredAt"],
  ["10:00:05", "10:01:00", "10:01:30", "occurredAt publishedAt"],
  ["10:00:05", "10:00:50", "11:00:00", "occurredAt lastUpdated"],
  ["10:00:05", null, "10:00:06", "occurredAt publishedAt"],
  ["10:00:05", null, "11:00:00", "occurredAt publishedAt lastUpdated"],
])("an event of %s, published %s, updated %s tells: %s", (occurred, published, updated, rows) => {
  const at = (time: string) => `2026-05-10T${time}.000Z`;
  const times = {
    eventDate: at(occurred),
    publishedAt: published && at(published),
    lastUpdatedAt: at(updated),
  };
  const labels = buildEventDetailTimeRows(times).map(({ label }) => label);
  expect(labels.join(" ")).toBe(rows);
});

test.each([
  ["a/b:c", "slug", "a-b-c"],
  ["///", " 周会 ", "周会"],
  ["?", "", "event"],
])("the event %j (%j) is saved as %s", (title, slug, name) => {
  expect(exportDownloadBasename({ title, slug }, "event")).toBe(name);
});
