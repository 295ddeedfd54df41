import type { RecordingOwner } from "@/renderer/client/chats/meetingRecordings";
import { currentMember } from "@/renderer/client/session/memberScope";
import { getLocalMeta } from "./recordingStore";
import { loadRecordingUpload, type RecordingUpload } from "./recordingUpload";

/** Where somebody works, a recording of another organisation is out of place. */
export const belongsHere = ({ organizationId }: RecordingOwner) =>
  organizationId === undefined || organizationId === currentMember()?.organizationId;

/** What one person has recorded and the service does not have whole. */
export function createUnsentRecordings(personId: string) {
  /** Of this window. A full disk has taken nothing of some. */
  const kept = new Map<string, RecordingUpload>();
  /** Those that the service has refused twice: the next start offers them again. */
  const setAside = new Set<string>();

  const loadMeta = async () =>
    (await getLocalMeta(personId)).filter((meta) => meta.completionPending);

  return {
    keep: (upload: RecordingUpload) => kept.set(upload.meta.id, upload),
    drop: (id: string) => kept.delete(id),
    setAside: (id: string) => setAside.add(id),

    /** Those of the organisation in which the person works, also what earlier windows have left. */
    async load() {
      const stored = await loadMeta().catch(() => []);
      const left = stored.filter(({ id }) => !kept.has(id));
      const uploads = [...kept.values(), ...(await Promise.all(left.map(loadRecordingUpload)))];
      return uploads.filter(({ meta }) => belongsHere(meta));
    },

    /** How many of these are offered to the user. */
    async count() {
      const all = [...(await loadMeta()), ...[...kept.values()].map(({ meta }) => meta)];
      const offered = all.filter((meta) => !setAside.has(meta.id) && belongsHere(meta));
      return new Set(offered.map(({ id }) => id)).size;
    },
  };
}
