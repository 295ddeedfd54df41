import { createContext, useContext, useLayoutEffect, useState } from "react";

/** Null for a picture that is not to be drawn or cannot be had. */
type Address = string | null;

/** Judges the pictures that people and agents have put into texts. */
interface PictureSource {
  /** The host outside the service that would hear of the reader if the picture were drawn. */
  hostOutside(src: string): string | null;
  /**
   * Gives the address under which the page can draw a picture. It never fails, and what it gives is
   * good until `shown` ends.
   */
  resolve(src: string, shown: AbortSignal): Address | Promise<Address>;
}

export const PictureSourceContext = createContext<PictureSource | null>(null);

export const useHostOutside = (src: string) =>
  useContext(PictureSourceContext)?.hostOutside(src) ?? null;

/**
 * The address to draw for a picture's own; undefined until it is known. Nothing is loaded for a
 * picture without an address.
 */
export function useDisplayMarkdownImageSrc(src: string | undefined) {
  const source = useContext(PictureSourceContext);
  const [answer, setAnswer] = useState<{ src: string; address: Address }>();

  // Before the frame is painted, so that an answer that is there at once shows at once.
  useLayoutEffect(() => {
    if (!source || !src) return;
    const shown = new AbortController();
    const { signal } = shown;
    let known: Address | undefined;
    const show = (address: Address) => {
      if (signal.aborted) return;
      known = address;
      setAnswer({ src, address });
    };
    const ask = () => {
      const address = source.resolve(src, signal);
      if (address instanceof Promise) void address.then(show);
      else show(address);
    };
    ask();
    // What could not be had may be there when the reader comes back to it.
    window.addEventListener("focus", () => known === null && ask(), { signal });
    return () => {
      shown.abort();
      setAnswer(undefined);
    };
  }, [source, src]);

  if (!source || !src) return src;
  return answer?.src === src ? answer.address : undefined;
}
