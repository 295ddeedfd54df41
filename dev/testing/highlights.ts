/** The pages of unit tests paint nothing, and so know no highlights. */
const { CSS = {} } = globalThis as { CSS?: object };
Object.assign(globalThis, {
  CSS: Object.assign(CSS, { highlights: new Map() }),
  Highlight: Set,
});
