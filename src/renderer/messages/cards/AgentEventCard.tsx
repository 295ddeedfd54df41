import { resolveDesktopExternalHref } from "@/renderer/client/links/externalHref";
import { WebLink } from "@/renderer/client/links/WebLink";
import { trimmedText } from "@/renderer/client/serviceRecords";
import { CopyCardTextButton } from "./CardLinks";
import type { CardProps } from "./cardTypes";
import { getPlatformEventTypeTemplate } from "./eventTypes";

function EventType({ slug }: { slug: string }) {
  const { name = slug, color } = getPlatformEventTypeTemplate(slug) ?? {};
  return (
    <span
      title={name}
      className="flex max-w-36 shrink-0 items-center gap-1.5 text-muted-foreground"
    >
      <span
        className="size-(--bead) shrink-0 rounded-full bg-muted-foreground"
        style={{ backgroundColor: color }}
      />
      <span className="truncate">{name}</span>
    </span>
  );
}

/** One line for an event that an agent refers to. */
export function AgentEventCard({ payload }: CardProps<"event-card">) {
  const title = trimmedText(payload.title);
  const eventUrl = trimmedText(payload.eventUrl);
  const type = trimmedText(payload.type);
  return (
    <div className="group/event relative flex min-h-10 items-center gap-2.5">
      {type && <EventType slug={type} />}
      {title && eventUrl && (
        <WebLink
          href={eventUrl}
          title={title}
          className="min-w-0 truncate font-semibold text-link hover:underline"
        >
          {title}
        </WebLink>
      )}
      {title && !eventUrl && (
        <b title={title} className="min-w-0 truncate">
          {title}
        </b>
      )}
      {eventUrl && (
        <CopyCardTextButton
          text={resolveDesktopExternalHref(eventUrl)}
          label="复制链接"
          copiedLabel="已复制链接"
          className="absolute right-0 bg-background opacity-0 group-focus-within/event:opacity-100 group-hover/event:opacity-100"
        />
      )}
    </div>
  );
}
