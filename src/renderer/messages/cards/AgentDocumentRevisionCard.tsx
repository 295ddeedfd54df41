import { FilePenLine } from "lucide-react";
import { Link } from "react-router";
import { openRevision } from "@/renderer/client/documents/documentRevisions";
import { buildDocumentPath } from "@/renderer/client/links/inAppPaths";
import { getDocumentRevisionCardCopy } from "@/renderer/i18n/document";
import { useLocale } from "@/renderer/i18n/locale";
import type { CardProps } from "./cardTypes";

const texts = {
  zh: {
    marked: (count: number) => `已在正文标出 ${count} 处修订，点选后可采纳或忽略（采纳即写入）。`,
    unchanged: "助手提出了修订，但未检测到正文差异。",
    openDocument: "请回到文档详情页查看并确认修订。",
  },
  en: {
    marked: (count: number) =>
      `${count} revision(s) marked inline — click to accept or ignore (accept writes immediately).`,
    unchanged: "A revision was proposed, but no body diff was detected.",
    openDocument: "Open the document detail page to review and apply.",
  },
};

/** Tells that an agent proposes changes to a document, and leads there to decide them. */
export function AgentDocumentRevisionCard({ payload }: CardProps<"document-revision">) {
  const { locale } = useLocale();
  const text = texts[locale];
  const { length } = payload.hunks;
  return (
    <div
      role="status"
      aria-live="off"
      className="flex gap-2.5 rounded-lg border bg-surface px-3 py-2.5"
    >
      <FilePenLine className="mt-0.5 text-bead-warning" />
      <div>
        <b>{getDocumentRevisionCardCopy(locale).cardTitle}</b>
        <p>{length > 0 ? text.marked(length) : text.unchanged}</p>
        <Link
          to={buildDocumentPath(payload.slug)}
          onClick={() => openRevision(payload)}
          className="text-link hover:underline"
        >
          {text.openDocument}
        </Link>
      </div>
    </div>
  );
}
