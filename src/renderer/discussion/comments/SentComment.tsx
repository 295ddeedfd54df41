import { useLocale } from "@/renderer/i18n/locale";
import { Spinner, Waiting } from "@/renderer/kit/Status";
import { CommentMarkdown } from "../body/CommentMarkdown";
import { getDiscussionMessages } from "../discussionMessages";

/** Keeps a comment in sight of which nobody has said yet whether it has arrived. */
export function SentComment({ body }: { body: string }) {
  const text = getDiscussionMessages(useLocale().locale);
  return (
    <div className="grid grid-cols-1 gap-1 pl-10">
      <div className="animate-late opacity-60">
        <CommentMarkdown body={body} mentions={[]} density="compact" />
      </div>
      <Waiting className="flex items-center gap-1.5 text-xs">
        <Spinner />
        {text.lookingForSent}
      </Waiting>
    </div>
  );
}
