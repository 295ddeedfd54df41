function encodeSegment(value: string) {
  // Even encoded these lead up the path, to a call that nobody meant.
  if (value === "." || value === "..") throw new Error(`"${value}" is no id`);
  return encodeURIComponent(value);
}

/** A path of the service whose inserted values are percent-encoded. */
export function servicePath(texts: TemplateStringsArray, ...values: string[]) {
  return String.raw({ raw: texts }, ...values.map(encodeSegment));
}

/** Adds the values to a path, in their order. Missing and blank ones are left out. */
export function withQuery(
  path: string,
  values: Record<string, string | number | true | undefined>,
) {
  const query = Object.entries(values).flatMap(([name, value]) => {
    const text = String(value ?? "").trim();
    return text ? `${name}=${encodeURIComponent(text)}` : [];
  });
  return query.length > 0 ? `${path}?${query.join("&")}` : path;
}
