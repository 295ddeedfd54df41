import type { AgentDocuments } from "@/renderer/client/agents/agentDocuments";

export const fullText = (maxBindings: number) => `最多绑定 ${maxBindings} 篇文档`;

/** A list that was full has stayed as it was. */
export function checkIsBound({ bindings, maxBindings }: AgentDocuments, id: string) {
  if (!bindings.some(({ documentId }) => documentId === id)) throw new Error(fullText(maxBindings));
}
