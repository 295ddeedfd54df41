let isChinese = true;

export function setLanguage(language: "zh" | "en"): void {
  isChinese = language === "zh";
}

/** A text of the host's own, in the language that the page shows. */
export const inLanguage = (chinese: string, english: string): string =>
  isChinese ? chinese : english;
