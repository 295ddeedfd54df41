import { useLayoutEffect, useReducer } from "react";
import { flushSync } from "react-dom";
import { Outlet } from "react-router";
import { subscribeMemberScope } from "@/renderer/client/session/memberScope";
import { withdrawQuestions } from "@/renderer/kit/questions";

/**
 * Draws its screens anew for each person and organisation, so that nothing typed, chosen or loaded
 * for one stands there for the next, nor a question about it.
 */
export function MemberScreens() {
  const [member, nextMember] = useReducer((count: number) => count + 1, 0);
  // At once: what is about to go must load nothing more.
  useLayoutEffect(
    () =>
      subscribeMemberScope(() => {
        withdrawQuestions();
        flushSync(nextMember);
      }),
    [],
  );
  return <Outlet key={member} />;
}
