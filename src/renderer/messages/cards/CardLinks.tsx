import { SquareArrowOutUpRight } from "lucide-react";
import { resolveDesktopInAppPath } from "@/renderer/client/links/inAppPaths";
import { WebLink } from "@/renderer/client/links/WebLink";
import { CopyButton } from "@/renderer/kit/CopyButton";

interface CardLinkProps {
  href: string;
  children: string;
}

/** A link to a page; the arrow shows that it opens outside the client. */
export function CardLink({ href, children }: CardLinkProps) {
  return (
    <WebLink href={href} className="inline-flex items-center gap-1 text-link hover:underline">
      {children}
      {!resolveDesktopInAppPath(href) && <SquareArrowOutUpRight className="size-3.5" />}
    </WebLink>
  );
}

interface CopyCardTextButtonProps {
  text: string;
  label: string;
  copiedLabel?: string;
  className?: string;
}

/** In a narrow pane it is an icon alone. */
export function CopyCardTextButton({ copiedLabel = "已复制", ...props }: CopyCardTextButtonProps) {
  return (
    <CopyButton size="xs" copiedLabel={copiedLabel} copiedForMs={800} {...props}>
      {(label) => <span className="@max-[460px]:hidden">{label}</span>}
    </CopyButton>
  );
}
