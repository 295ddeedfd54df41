import { useEffect, useState } from "react";

/** How long typing has to rest before the service is asked. */
const REST_MS = 280;

/** The text of a search field, each time that typing rests; an emptied field counts at once. */
export function useRestingText(text: string) {
  const [resting, setResting] = useState(text);
  useEffect(() => {
    const rest = setTimeout(setResting, text ? REST_MS : 0, text);
    return () => clearTimeout(rest);
  }, [text]);
  return resting;
}
