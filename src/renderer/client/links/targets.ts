/** Whether a text names an address: "[结论]: 下周三上线" looks like the target of a link and is none. */
export const isLinkTarget = (text: string) => /^<?(?:\.{0,2}[/#]|[a-z][\w+.-]*[:/])/i.test(text);

/**
 * The address that people mean when they type one. Without its scheme it would name a page beside
 * the one with the link.
 */
export const typedLinkTarget = (text: string) =>
  /^[^\s:/?#@]+\.[a-z]{2,}(?::\d+)?(?:[/?#]|$)/i.test(text) ? `https://${text}` : text;
