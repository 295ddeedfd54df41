// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { FeedEventMediaGrid } from "./FeedEventMediaGrid";

test.each([
  { count: 1, total: 1, columns: 1, more: null },
  { count: 2, total: 2, columns: 2, more: null },
  { count: 4, total: 4, columns: 2, more: null },
  { count: 5, total: 20, columns: 3, more: "+15" },
  { count: 12, total: 12, columns: 3, more: "+3" },
])(
  "$count of $total pictures stand in $columns columns",
  async ({ count, total, columns, more }) => {
    const images = Array.from({ length: count }, (_, index) => {
      const id = `image${index}`;
      return { id, url: `data:image/png,${id}`, alt: id };
    });
    const openEvent = vi.fn();
    const root = createRoot(document.body.appendChild(document.createElement("div")));
    await act(() =>
      root.render(
        <LocaleProvider>
          {/* biome-ignore lint/a11y: stands for the card of the feed */}
          <article onClick={openEvent}>
            <FeedEventMediaGrid mediaPreview={{ images, total }} />
          </article>
        </LocaleProvider>,
      ),
    );
    const card = document.querySelector("article");
    const cells = [...(card?.querySelectorAll("button") ?? [])];
    expect(cells).toHaveLength(Math.min(count, 9));
    expect(card?.querySelector<HTMLElement>(".grid")?.style.gridTemplateColumns).toContain(
      `repeat(${columns},`,
    );
    expect(card?.textContent || null).toBe(more);

    await act(async () => cells.at(-1)?.click());
    expect(document.querySelector("[role=dialog]")?.textContent).toContain(
      `image${cells.length - 1}`,
    );
    await act(async () => document.querySelector<HTMLElement>("[role=dialog]")?.click());
    expect(openEvent).not.toHaveBeenCalled();
    await act(() => root.unmount());
  },
);
