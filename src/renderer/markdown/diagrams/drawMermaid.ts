import mermaid from "mermaid";
import { MAX_TEXT_SIZE, mermaidConfig } from "./mermaidConfig";
import { codeForMermaidRender } from "./repair/codeForMermaidRender";
import { restoreSankeyLabels } from "./repair/sankey";

export interface MermaidDrawing {
  svg: string;
  width: number;
  height: number;
}

/** Draws a diagram as a picture; fails when its text is wrong or too long. */
export async function drawMermaid(
  id: string,
  code: string,
  isDark: boolean,
): Promise<MermaidDrawing> {
  // The renderer refuses it too, but only after it has been mended.
  if (code.length > MAX_TEXT_SIZE) throw new Error(`${code.length} characters are too many`);
  mermaid.initialize(mermaidConfig(isDark));
  const { svg, width, height } = await mermaid.render(id, codeForMermaidRender(code));
  return { svg: restoreSankeyLabels(svg, code), width, height };
}
