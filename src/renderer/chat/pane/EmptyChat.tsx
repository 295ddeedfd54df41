import type { AgentBootstrap } from "@/renderer/client/chats/agentBootstrap";
import { DesktopAgentAvatar } from "@/renderer/client/pictures/DesktopAgentAvatar";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { Skeleton } from "@/renderer/kit/Status";
import { Tooltip } from "@/renderer/kit/Tooltip";
import {
  resolveDesktopAgentEmptyGreeting,
  resolveDesktopAgentSuggestions,
  resolveDesktopAgentWelcomeForId,
  resolveDesktopRecentOtherAgents,
} from "./agentIdentity";

interface EmptyChatProps {
  bootstrap: AgentBootstrap | undefined;
  agentId: string | null;
  visibility: string | null;
  onSwitchAgent(agentId: string): void;
  onSuggest(text: string): void;
}

/** Greets in a chat without messages, and says what can be asked. */
export function EmptyChat(props: EmptyChatProps) {
  const { bootstrap, agentId, visibility } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const welcome =
    bootstrap && agentId ? resolveDesktopAgentWelcomeForId(bootstrap, agentId) : undefined;
  const greeting = resolveDesktopAgentEmptyGreeting(welcome, {
    organizationName: bootstrap?.organizationName,
    isDefaultAssistant: agentId === bootstrap?.defaultAssistantAgentId,
    fallback: text.emptyTitle,
  });
  const intro = welcome?.welcomeMessage?.trim() || (bootstrap ? null : text.emptyDesc);
  const current = bootstrap?.quickSwitchAgents.find(({ id }) => id === agentId);
  const others = bootstrap ? resolveDesktopRecentOtherAgents(bootstrap, agentId) : [];

  return (
    <section className={cn("m-auto w-full py-6", !bootstrap && "animate-late")}>
      <div className="flex flex-wrap items-center gap-3">
        <h1 className="text-greeting tracking-[-0.01em] @max-[460px]:text-page">{greeting}</h1>
        {visibility && <Badge>{visibility}</Badge>}
      </div>
      {intro && (
        <p className="wrap-anywhere mt-2 whitespace-pre-line text-muted-foreground text-sm">
          {intro}
        </p>
      )}
      {/* The agents come late, and must move nothing that is being pressed. */}
      {!bootstrap && (
        <div aria-hidden className="mt-6 flex gap-2.5">
          {[0, 1, 2].map((place) => (
            <Skeleton key={place} className="size-12 rounded-full" />
          ))}
        </div>
      )}
      {(current || others.length > 0) && (
        <fieldset
          aria-label={text.roleAssistant}
          className="mt-6 flex flex-wrap items-center gap-2.5"
        >
          {current && (
            <Tooltip text={current.name}>
              <span
                role="img"
                aria-label={current.name}
                className="mr-1.5 rounded-full outline-2 outline-primary outline-offset-2"
              >
                <DesktopAgentAvatar subject={current} size="empty" />
              </span>
            </Tooltip>
          )}
          {others.map((agent) => (
            <Tooltip key={agent.id} text={agent.name}>
              <button
                type="button"
                aria-label={agent.name}
                className="rounded-full transition-opacity hover:opacity-80"
                onClick={() => props.onSwitchAgent(agent.id)}
              >
                <DesktopAgentAvatar subject={agent} size="empty" />
              </button>
            </Tooltip>
          ))}
        </fieldset>
      )}
      <div className="mt-5 flex flex-wrap gap-2">
        {resolveDesktopAgentSuggestions(welcome).map((suggestion) => (
          <Button
            key={suggestion.label}
            variant="outline"
            size="sm"
            className="max-w-full"
            onClick={() => props.onSuggest(suggestion.text)}
          >
            <span className="truncate leading-normal">{suggestion.label}</span>
          </Button>
        ))}
      </div>
    </section>
  );
}
