import { useEffect, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { Spinner, SpokenStatus } from "@/renderer/kit/Status";
import { CommentMarkdown } from "../body/CommentMarkdown";
import { getDiscussionMessages } from "../discussionMessages";

/** Most comments have arrived by then, and show themselves. */
const LATE_MS = 2000;

/** Keeps a comment in sight that has left its field, while nobody says whether it has arrived. */
export function SentComment({ body }: { body: string }) {
  const text = getDiscussionMessages(useLocale().locale);
  const [isLate, setIsLate] = useState(false);
  useEffect(() => {
    const waiting = setTimeout(() => setIsLate(true), LATE_MS);
    return () => clearTimeout(waiting);
  }, []);
  if (!isLate) return null;
  return (
    <div className="grid grid-cols-1 gap-1 pl-10">
      <div className="opacity-60">
        <CommentMarkdown body={body} mentions={[]} density="compact" />
      </div>
      <SpokenStatus className="flex items-center gap-1.5 text-muted-foreground text-xs">
        <Spinner />
        {text.lookingForSent}
      </SpokenStatus>
    </div>
  );
}
