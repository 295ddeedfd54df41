import { FileText } from "lucide-react";
import { buildDocumentPath } from "@/renderer/client/links/inAppPaths";
import { WebLink } from "@/renderer/client/links/WebLink";
import type { DocumentArtifact } from "./documentArtifacts";

/** Leads to the documents that an agent has written. */
export function DocumentLinks({ documents }: { documents: DocumentArtifact[] }) {
  return documents.map(({ id, slug, title }) => (
    <WebLink
      key={id}
      href={buildDocumentPath(slug)}
      className="flex w-fit max-w-full items-center gap-2 font-semibold text-link hover:underline"
    >
      <FileText className="text-muted-foreground" />
      <span className="truncate">{title}</span>
    </WebLink>
  ));
}
