import mermaid from "mermaid";
import { MAX_TEXT_SIZE, mermaidConfig } from "./mermaidConfig";
import { diagramLabel } from "./mermaidNames";
import { repairInlinePie } from "./repair/pie";
import { quoteLabels, quoteNames, quoteTitle } from "./repair/quotes";
import { repairInlineRequirementDiagram } from "./repair/requirement";
import { repairInlineSankey, restoreSankeyLabels } from "./repair/sankey";
import { escapeNumberSigns, escapeSemicolons } from "./repair/sequence";

export interface MermaidDrawing {
  svg: string;
  width: number;
  height: number;
}

/** Without a word about it the renderer draws a line at today's date. */
function hideToday(text: string) {
  if (diagramLabel(text) !== "甘特图" || /^\s*todayMarker\b/im.test(text)) return text;
  return text.replace(/$/m, "\ntodayMarker off");
}

/** The text as it is written, and then with the damage mended that agents often do to diagrams. */
function textsToTry(code: string) {
  const written = escapeNumberSigns(hideToday(code.trim()));
  const inLines = [
    repairInlinePie,
    repairInlineSankey,
    repairInlineRequirementDiagram,
    escapeSemicolons,
  ].reduce((text, repair) => repair(text), written);
  const named = quoteNames(inLines);
  return new Set([written, inLines, quoteLabels(inLines), named, quoteTitle(named)]);
}

/** As a picture, a drawing is only as large as it says itself. */
function withSize({ svg, width, height }: MermaidDrawing) {
  return svg.replace(/(<svg\b[^>]*?) width="100%"/, `$1 width="${width}" height="${height}"`);
}

/** Draws a diagram as a picture; fails when its text is wrong or too long. */
export async function drawMermaid(
  id: string,
  code: string,
  isDark: boolean,
): Promise<MermaidDrawing> {
  // The renderer refuses it too, but only after it has been mended.
  if (code.length > MAX_TEXT_SIZE) throw new Error(`${code.length} characters are too many`);
  let refusal: unknown;
  for (const text of textsToTry(code)) {
    try {
      mermaid.initialize(mermaidConfig(isDark));
      const drawing = await mermaid.render(id, text);
      return { ...drawing, svg: restoreSankeyLabels(withSize(drawing), code) };
    } catch (error) {
      refusal ??= error;
    }
  }
  throw refusal;
}
