import { useEffect } from "react";
import { type BlockerFunction, useBlocker } from "react-router";
import {
  hasUnsavedText,
  isTextLetGo,
  leavePageBy,
  mayLeave,
  tellHostOfUnsavedText,
} from "@/renderer/kit/leaving";

/**
 * Another address of the same screen loses nothing. The end of a session changes the address of its
 * entry in place: it has to happen, and a router that refused it would load the page anew.
 */
const leadsAway: BlockerFunction = ({ currentLocation, nextLocation }) =>
  hasUnsavedText() &&
  !isTextLetGo() &&
  nextLocation.pathname !== currentLocation.pathname &&
  nextLocation.key !== currentLocation.key;

const quitIfAllowed = () =>
  leavePageBy(async () => {
    tellHostOfUnsavedText(false);
    await window.api?.quit();
    // Something else has kept the client open.
    tellHostOfUnsavedText();
  });

const reloadIfAllowed = () => leavePageBy(() => window.location.reload());

/** Asks before links, the way back, a reload and a quit lead away from unsaved text; stands once, at the root. */
export function useLeaveQuestions() {
  const blocker = useBlocker(leadsAway);

  useEffect(() => {
    if (blocker.state !== "blocked") return;
    let latest = true;
    // What was saved or deleted right before the move has been drawn by now, and holds up nothing.
    void mayLeave().then((leave) => {
      if (latest) blocker[leave ? "proceed" : "reset"]();
    });
    return () => {
      latest = false;
    };
  }, [blocker]);

  useEffect(() => window.api?.onQuitHeld(quitIfAllowed), []);
  useEffect(() => window.api?.onReloadHeld(reloadIfAllowed), []);
}
