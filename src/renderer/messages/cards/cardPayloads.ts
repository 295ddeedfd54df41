import * as z from "zod/mini";

// The page's content policy forbids the code that zod would otherwise write for speed.
z.config({ jitless: true });

const filled = z.string().check(z.regex(/\S/));
const twoCharactersOrMore = z.string().check(z.regex(/\S[\s\S]*\S/));

export const anyPayload = z.looseObject({});

/** An event that an agent proposes or has recorded. */
export const timelineEvent = z.looseObject({ title: twoCharactersOrMore });

export const projectApproval = z.looseObject({
  requestId: filled,
  proposedName: twoCharactersOrMore,
  proposedSlug: twoCharactersOrMore,
});

export const resourceList = z.looseObject({
  kind: z.enum(["events", "projects", "documents", "mixed"]),
  items: z.array(z.looseObject({ label: z.string(), href: z.string() })),
});

/** Who may use a connection, and with whose credential. */
const accessSettings = z.looseObject({
  visibilityScope: z.enum(["SELF", "SUBJECTS", "ORG"]),
  discoverability: z.enum(["PRIVATE", "ORG_CATALOG"]),
  credentialMode: z.enum(["SHARED", "PER_SUBJECT"]),
  /** Also for agents that work while nobody is in the conversation. */
  allowUnattended: z.boolean(),
  subjectUserIds: z.array(filled),
  subjectAgentIds: z.array(filled),
});

const change = z.object({ from: z.string(), to: z.string() });

export const mcpConnectionDraft = z.looseObject({
  kind: z.literal("mcp-connection-draft"),
  batchId: filled,
  placementDefault: z.enum(["SESSION_ONLY", "BIND_AGENT", "LIBRARY_ONLY"]),
  accessSettings,
  expiresAt: filled,
  items: z
    .array(
      z.looseObject({
        itemId: filled,
        action: z.enum(["CREATE", "UPDATE", "BIND"]),
        label: filled,
        baseUrl: filled,
        /** As the service shows it: the credential itself never gets here. */
        bearerMasked: z.string(),
        selectedDefault: z.boolean(),
        probe: z.optional(
          z.looseObject({
            ok: z.boolean(),
            toolCount: z.number(),
            toolNames: z.array(z.string()),
            truncated: z.boolean(),
            message: z.optional(z.string()),
          }),
        ),
        diff: z.optional(
          z.looseObject({ baseUrl: z.optional(change), bearerMasked: z.optional(change) }),
        ),
      }),
    )
    .check(z.minLength(1)),
});

export const documentRevision = z.looseObject({
  revisionId: filled,
  documentId: filled,
  slug: filled,
  baseUpdatedAt: filled,
  baseBody: z.string(),
  proposedBody: z.string(),
  hunks: z.array(
    z.looseObject({
      id: filled,
      startOffset: z.number(),
      endOffset: z.number(),
      before: z.string(),
      after: z.string(),
      reason: z.optional(z.string()),
    }),
  ),
  title: z.optional(z.string()),
});

export const cursorCloudStatus = z.looseObject({ status: z.string(), label: z.string() });

export const cursorCloudStep = z.looseObject({
  seq: z.number(),
  status: z.string(),
  label: z.string(),
});

export const cursorCloudResult = z.looseObject({
  status: z.string(),
  agentId: z.string(),
  runId: z.string(),
});

/**
 * What each kind of card is drawn from. Fields that no schema names are `unknown`: a card looks at
 * them before it uses them.
 */
export interface CardPayloads {
  "event-card": z.infer<typeof anyPayload>;
  "timeline-event-proposal": z.infer<typeof timelineEvent>;
  "timeline-event-recorded": z.infer<typeof timelineEvent>;
  "project-approval": z.infer<typeof anyPayload>;
  "mcp-connection-draft": z.infer<typeof mcpConnectionDraft>;
  "resource-list": z.infer<typeof anyPayload>;
  "communication-preview": z.infer<typeof anyPayload>;
  "document-revision": z.infer<typeof documentRevision>;
  "cursor-cloud-status": z.infer<typeof cursorCloudStatus>;
  "cursor-cloud-result": z.infer<typeof cursorCloudResult>;
  "cursor-cloud-timeline": { steps: z.infer<typeof cursorCloudStep>[] };
}
