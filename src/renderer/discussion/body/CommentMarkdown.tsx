import { toString as wordsOf } from "hast-util-to-string";
import { type ComponentProps, memo, useMemo } from "react";
import type { FeedComment } from "@/renderer/client/events/eventComments";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { MarkdownImage } from "@/renderer/kit/images/MarkdownImage";
import { createMarkdownCodeComponents } from "@/renderer/markdown/codeElements";
import type { Components, ExtraProps } from "@/renderer/markdown/components";
import { HtmlMarkdown } from "@/renderer/markdown/HtmlMarkdown";
import { MarkdownLink } from "@/renderer/markdown/MarkdownLink";
import { agentInlineCodeClassName, plainElements } from "@/renderer/messages/AgentMarkdown";
import { type Mention, rewritePlainMentionsToTokens } from "../mentions/tokens";
import { CommentImageGallery } from "./CommentImageGallery";
import { commentSchema, coverNames, mentionOfAddress, remarkComment } from "./commentDialect";
import { MeantMembersContext, MentionChip } from "./MentionChip";

function CommentLink({ href = "", node, ...props }: ComponentProps<"a"> & ExtraProps) {
  const mention = mentionOfAddress(href);
  if (mention) return <MentionChip mention={{ ...mention, label: node ? wordsOf(node) : "" }} />;
  return <MarkdownLink href={href} {...props} />;
}

function Division({ node, ...props }: ComponentProps<"div"> & ExtraProps) {
  if (!node?.properties.dataGallery) return <div {...props} />;
  const images = node.children.flatMap((child) => {
    if (child.type !== "element" || child.tagName !== "img") return [];
    const { src, alt } = child.properties;
    return { url: String(src ?? ""), alt: String(alt ?? "") };
  });
  return <CommentImageGallery images={images} />;
}

const elements: Components = {
  ...createMarkdownCodeComponents({
    inlineCodeClassName: agentInlineCodeClassName,
    hasDiagrams: false,
  }),
  ...plainElements,
  a: CommentLink,
  div: Division,
  img: ({ src, alt = "" }) => (
    <MarkdownImage
      src={String(src ?? "")}
      alt={alt}
      className="max-h-52 in-data-[density=default]:max-h-64 max-w-full rounded-lg"
    />
  ),
};

const extensions = [remarkComment];

interface CommentMarkdownProps {
  body: string;
  mentions: FeedComment["mentions"];
  /** How much room its pictures have. */
  density?: "default" | "compact";
}

/** The text of a comment, with those whom it names and its pictures. */
export const CommentMarkdown = memo(function CommentMarkdown(props: CommentMarkdownProps) {
  const { body, mentions, density = "default" } = props;
  const meant = useMemo(
    () => mentions.map(({ userId, label }): Mention => ({ kind: "user", id: userId, label })),
    [mentions],
  );
  const source = rewritePlainMentionsToTokens(body.trim(), meant);
  if (!source) return null;
  return (
    <div data-markdown-text data-density={density} className="agent-markdown">
      <MarkdownImageLightboxProvider sourceKey={source}>
        <MeantMembersContext value={meant}>
          <div>
            <HtmlMarkdown
              source={coverNames(source)}
              schema={commentSchema}
              extensions={extensions}
              components={elements}
            />
          </div>
        </MeantMembersContext>
      </MarkdownImageLightboxProvider>
    </div>
  );
});
