import { useEffect, useState } from "react";
import { NavigationType, useLocation, useNavigate, useNavigationType } from "react-router";

/** The router numbers its history entries, from 0 for the page's first one. */
function readHistoryIdx() {
  const position = window.history.state?.idx;
  return Number.isFinite(position) ? (position as number) : 0;
}

/** Whether there is a way back and forward, which the browser's own history does not tell. */
export function useAppHistory() {
  const navigate = useNavigate();
  const navigationType = useNavigationType();
  const { key } = useLocation();
  const [position, setPosition] = useState(() => {
    const current = readHistoryIdx();
    return { current, highest: current };
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: every new location has a key of its own
  useEffect(() => {
    const current = readHistoryIdx();
    setPosition(({ highest }) => ({
      current,
      highest: navigationType === NavigationType.Push ? current : Math.max(highest, current),
    }));
  }, [key, navigationType]);

  return {
    canGoBack: position.current > 0,
    canGoForward: position.current < position.highest,
    goBack: () => navigate(-1),
    goForward: () => navigate(1),
  };
}
