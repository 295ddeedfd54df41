import { createStore } from "@/renderer/kit/store";

/** The session in the form that views shared with the web application read. */
export interface WebSession {
  data: { user: { id: string; email?: string | null; name?: string | null } } | null;
  status: "loading" | "authenticated" | "unauthenticated";
}

const session = createStore<WebSession>({ data: null, status: "unauthenticated" });

function isSame(a: WebSession, b: WebSession) {
  const [userA, userB] = [a.data?.user, b.data?.user];
  return (
    a.status === b.status &&
    userA?.id === userB?.id &&
    userA?.email === userB?.email &&
    userA?.name === userB?.name
  );
}

export function setDesktopWebSession(next: WebSession) {
  session.set((current) => (isSame(current, next) ? current : next));
}

export const useSession = () => session.use();
