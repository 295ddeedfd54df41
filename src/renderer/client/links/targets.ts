/** Whether a text names an address: "[结论]: 下周三上线" looks like the target of a link and is none. */
export const isLinkTarget = (text: string) => /^<?(?:\.{0,2}[/#]|[a-z][\w+.-]*[:/])/i.test(text);
