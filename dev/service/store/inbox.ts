export interface Notification {
  id: string;
  organizationId: string;
  userId: string;
  type: string;
  href: string;
  summary: string;
  actorLabel: string | null;
  createdAt: string;
  readAt: string | null;
  eventId?: string;
  documentId?: string;
  chatSessionId?: string;
}
