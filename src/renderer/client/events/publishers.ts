import { DEFAULT_MEMBER_DISPLAY_NAME } from "../displayNames";
import { resolveBuiltinAgentIconPath } from "../pictures/builtinAgents";
import { recordOrNull, recordsOf, type ServiceRecord, textOf } from "../serviceRecords";

/** How a feed card names and shows who has published an event. */
export interface FeedPublisherAvatar {
  /** The one picture for a publisher of which only one is shown. */
  avatarUrl: string | null;
  humanAvatarUrl: string | null;
  agentAvatarUrl: string | null;
  /** Stand in for a missing picture. */
  initials: string;
  humanName: string;
  agentLabel: string;
  /** A person has published through an agent. */
  via?: boolean;
}

const trimmed = (value: unknown) => textOf(value).trim();

/** A name to show for a person; accounts named by a machine have digits in theirs. */
export function publishedByLabelFromUser(person: ServiceRecord | null) {
  if (!person) return "";
  const names = [trimmed(recordOrNull(person.profile)?.displayName), trimmed(person.name)];
  const name = names.find((candidate) => /^[^0-9]+$/.test(candidate));
  if (name) return name;
  const [account = ""] = trimmed(person.email).split("@", 1);
  const letters = account.replace(/[0-9]/g, "").trim();
  return letters && !/^(user|member|admin)$/i.test(letters) ? letters : DEFAULT_MEMBER_DISPLAY_NAME;
}

function humanAvatarForPublisher(person: ServiceRecord | null) {
  const profile = recordOrNull(person?.profile);
  return trimmed(profile ? profile.avatarUrl : person?.image) || null;
}

/** The agent that an event is bound to, the primary one before the others. */
function pickPrimaryBinding(bindings: unknown) {
  const all = recordsOf(bindings);
  return recordOrNull((all.find((binding) => binding.isPrimary) ?? all[0])?.agent);
}

function samePublisherDisplayLabel(a: string, b: string) {
  const label = a.trim().toLowerCase();
  return label !== "" && label === b.trim().toLowerCase();
}

/** Parts a ready-made label such as "Tomás Rivera · Cursor". */
function splitPublisherDisplayLabel(label: string): { human: string; agent?: string } {
  const [human, ...agent] = label.split("·").flatMap((part) => part.trim() || []);
  return human && agent.length > 0 ? { human, agent: agent.join(" · ") } : { human: label.trim() };
}

const lettersAndDigits = (text: string) => text.replace(/[^a-z0-9]/gi, "");

export function publisherInitialsFromDisplayLabel(label: string) {
  const [primary = ""] = label.split("·", 1);
  const ideograph = /[\u4e00-\u9fff]/.exec(primary);
  if (ideograph) return ideograph[0];
  const [first, second] = primary.trim().split(/\s+/, 2).map(lettersAndDigits);
  const initials = first && second ? first.charAt(0) + second.charAt(0) : lettersAndDigits(primary);
  return initials.slice(0, 2).toUpperCase() || "?";
}

/** Works out the publisher from the four fields of an event that may name one. */
export function resolveFeedPublisherAvatar(event: ServiceRecord): FeedPublisherAvatar {
  const person = recordOrNull(event.createdBy);
  const humanName = publishedByLabelFromUser(person);
  const humanAvatarUrl = humanAvatarForPublisher(person);
  const submitted = trimmed(event.submittedByLabel);
  const submittedIcon = submitted ? resolveBuiltinAgentIconPath(submitted) : null;
  const agent = pickPrimaryBinding(event.agentEventBindings);
  const agentName = trimmed(agent?.name);
  const agentImage = trimmed(agent?.avatarUrl) || null;

  const byPerson = {
    avatarUrl: humanAvatarUrl,
    humanAvatarUrl,
    agentAvatarUrl: null,
    initials: publisherInitialsFromDisplayLabel(humanName),
    humanName,
    agentLabel: "",
  };
  const byAgent = (label: string, avatarUrl: string | null) => ({
    avatarUrl,
    humanAvatarUrl: null,
    agentAvatarUrl: avatarUrl,
    initials: publisherInitialsFromDisplayLabel(label),
    humanName,
    agentLabel: submitted || label,
  });

  if (person && submitted) {
    if (samePublisherDisplayLabel(humanName, submitted)) return byPerson;
    const agentAvatarUrl = agentImage ?? submittedIcon;
    return {
      ...byPerson,
      avatarUrl: humanAvatarUrl ?? agentAvatarUrl,
      agentAvatarUrl,
      agentLabel: submitted,
      via: true,
    };
  }
  if (agentName) return byAgent(agentName, agentImage);
  if (submitted) return byAgent(submitted, submittedIcon);
  if (person) return byPerson;

  const { human, agent: agentLabel = "" } = splitPublisherDisplayLabel(
    textOf(event.publishedByLabel),
  );
  return {
    avatarUrl: null,
    humanAvatarUrl: null,
    agentAvatarUrl: null,
    initials: publisherInitialsFromDisplayLabel(trimmed(event.publishedByLabel)),
    humanName: human,
    agentLabel,
  };
}
