import type { Schema } from "@tiptap/pm/model";
import { splitAgentMetaAppendix } from "@/renderer/client/events/eventPreview";
import { changeBetween } from "../openDocument";
import { asEditorText, createEditorText } from "../text/editorText";
import { readBlocks } from "../text/readBlocks";

interface RevisedHunk {
  id: string;
  reason?: string;
  /** The whole text with this change in it. */
  revisedValue: string;
}

/** Which blocks of a text are not the same in its next version, with those beside them. */
function changedBlocks(sources: string[], next: string) {
  let [from, start] = [0, 0];
  for (const source of sources) {
    if (!next.startsWith(source, start)) break;
    from += 1;
    start += source.length;
  }
  let [to, end] = [sources.length, next.length];
  for (const source of sources.slice(from).reverse()) {
    if (end - source.length < start || !next.endsWith(source, end)) break;
    to -= 1;
    end -= source.length;
  }
  const [above = "", below = ""] = [sources[from - 1], sources[to]];
  const source = next.slice(start - above.length, end + below.length);
  return { from: Math.max(0, from - 1), to: to + 1, source };
}

/**
 * Finds the words that each change is about in the document that an editor makes of `value`,
 * whatever signs stand around them in the text.
 */
export function placeHunks(schema: Schema, value: string, hunks: RevisedHunk[]) {
  const textOf = (value: string) => splitAgentMetaAppendix(asEditorText(value)).body;
  const blocks = readBlocks(textOf(value));
  const nodes = blocks.map(({ content }) => schema.nodeFromJSON(content));
  const sources = blocks.map(({ source }) => source);
  const { read } = createEditorText(schema);
  return hunks.flatMap(({ id, reason, revisedValue }) => {
    // A long text takes its time to be read.
    const { from, to, source } = changedBlocks(sources, textOf(revisedValue));
    const last = schema.topNodeType.create(null, nodes.slice(from, to));
    const next = read(source);
    const change = changeBetween(last, next);
    if (!change) return [];
    const start = nodes.slice(0, from).reduce((end, { nodeSize }) => end + nodeSize, 0);
    return {
      id,
      reason,
      from: start + change.from,
      to: start + change.to,
      after: next.textBetween(change.from, change.nextTo, "\n"),
    };
  });
}
