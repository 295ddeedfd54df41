import { api } from "../requests";

/** The addresses at which pictures can be drawn that the service names by references. */
export async function resolvePublicAssetDisplayUrls(references: string[]) {
  const refs = [...new Set(references.map((reference) => reference.trim()))].filter(Boolean);
  if (refs.length === 0) return {};
  const path = "/v1/media/public-asset-urls";
  const reply = await api.post<{ urls?: Record<string, string> } | undefined>(path, { refs });
  return reply?.urls ?? {};
}
