import { asList, asRecord, hasVisibleComponent, type Settings } from "./chartOption";

/** The slices of all pies, with what they stand for. */
export function pieLegendEntries(option: Settings) {
  if (!hasVisibleComponent(option.legend)) return [];
  const pies = asList(option.series)
    .map((series, seriesIndex) => ({ ...asRecord(series), seriesIndex }) as Settings)
    .filter(({ type, data }) => type === "pie" && Array.isArray(data));
  return pies.flatMap(({ name: pie, data, seriesIndex }) =>
    (data as unknown[]).flatMap((item, dataIndex) => {
      const { name, value } = asRecord(item);
      const isShown = typeof value === "string" || typeof value === "number";
      if (typeof name !== "string" || !name.trim() || !isShown) return [];
      const label = pies.length > 1 && pie ? `${pie} · ${name.trim()}` : name.trim();
      return [{ name: label, value: String(value), seriesIndex: Number(seriesIndex), dataIndex }];
    }),
  );
}

export type PieLegendEntry = ReturnType<typeof pieLegendEntries>[number];
