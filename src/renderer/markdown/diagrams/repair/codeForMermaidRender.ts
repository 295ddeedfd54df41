import { diagramLabel } from "../mermaidNames";
import { repairBlockDiagram } from "./block";
import { repairInlinePie } from "./pie";
import { repairInlineRequirementDiagram } from "./requirement";
import { repairInlineSankey } from "./sankey";

/** Without a word about it the renderer draws a line at today's date. */
function hideToday(text: string) {
  if (diagramLabel(text) !== "甘特图" || /^\s*todayMarker\b/im.test(text)) return text;
  return text.replace(/$/m, "\ntodayMarker off");
}

/** The text with the damage mended that agents often do to diagrams. */
export function codeForMermaidRender(text: string) {
  const repairs = [
    repairInlinePie,
    repairInlineSankey,
    repairInlineRequirementDiagram,
    repairBlockDiagram,
    hideToday,
  ];
  return repairs.reduce((repaired, repair) => repair(repaired), text.trim());
}
