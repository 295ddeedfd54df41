import type { AppLocale } from "./locale";

type Texts = Readonly<Record<string, string>>;

/** Any text with the placeholders of `Text`. */
type WithPlaceholders<Text extends string> = Text extends `${string}{${infer Name}}${infer Rest}`
  ? `${string}{${Name}}${string}` & WithPlaceholders<Rest>
  : string;

type Translation<Source extends Texts> = {
  readonly [Key in keyof Source]: WithPlaceholders<Source[Key]>;
};

/**
 * Makes the getter of a table: the English texts for "en", the Chinese ones otherwise. The types
 * refuse a key or a placeholder that only one of the languages has.
 */
export function messageTable<const Zh extends Texts, const En extends Texts>(
  zh: Zh & Translation<En>,
  en: En & Translation<Zh>,
) {
  type Messages = { readonly [Key in keyof Zh]: string };
  return (locale: AppLocale): Messages => (locale === "en" ? en : zh);
}

/**
 * The same for the views shared with the web application. Their texts may stand in groups; one
 * that names something is a function of it, and braces are plain characters.
 */
export function copyTable<Copy>(zh: Copy, en: NoInfer<Copy>) {
  return (locale: AppLocale): Copy => (locale === "en" ? en : zh);
}

/** Fills every "{name}" for which there is a value; the others stay as they are written. */
export function fillPlaceholders(template: string, values: Record<string, string | number>) {
  let text = template;
  for (const [name, value] of Object.entries(values)) {
    text = text.replaceAll(`{${name}}`, () => String(value));
  }
  return text;
}
