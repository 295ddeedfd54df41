import type { AppLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";

/** What the button that opens a discussion shows and is called. */
export function buildFeedCommentToolbar(
  comments: number | undefined,
  unreadComments: number | null | undefined,
  locale: AppLocale,
) {
  const text = getDesktopPagesMessages(locale);
  const commentCount = comments && comments > 0 ? comments : null;
  const unreadDelta = unreadComments && unreadComments > 0 ? unreadComments : null;
  const ariaLabel = [
    text.feedComments,
    commentCount && formatDesktopPagesMessage(text.feedCommentsCountAria, { n: commentCount }),
    unreadDelta && formatDesktopPagesMessage(text.feedCommentsUnreadAria, { n: unreadDelta }),
  ];
  return { commentCount, unreadDelta, ariaLabel: ariaLabel.filter(Boolean).join(" · ") };
}
