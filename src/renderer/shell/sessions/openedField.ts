import { useEffect, useRef } from "react";
import { useKeyLayer } from "@/renderer/kit/keys";

/**
 * For a field that appears because the user has asked for it: it takes the focus with its text
 * selected. `onKey` sees the keys pressed in it and answers true for those that it takes.
 */
export function useOpenedField(onKey: (key: string) => boolean) {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);
  useKeyLayer(({ key, target }) => target === field.current && onKey(key));
  return field;
}
