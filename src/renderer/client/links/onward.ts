import { useCallback, useEffect, useRef } from "react";
import { useNavigate } from "react-router";

/** Leads on when a screen's work has ended, unless the user has left the screen meanwhile. */
export function useOnward() {
  const navigate = useNavigate();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return useCallback(
    (path: string) => {
      if (isShown.current) void navigate(path);
    },
    [navigate],
  );
}
