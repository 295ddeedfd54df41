import { ChevronUp } from "lucide-react";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { Button } from "@/renderer/kit/Button";

export function CollapseButton({ onCollapse }: { onCollapse(): void }) {
  return (
    <Button variant="ghost" size="xs" onClick={onCollapse}>
      <ChevronUp />
      {getTimelineUiMessages(useLocale().locale).collapse}
    </Button>
  );
}
