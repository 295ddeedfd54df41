import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from "react";

/**
 * Gives the address under which the page can draw a picture. An address that it makes for the
 * purpose is good until `shown` ends. It never fails: what it cannot help stays as it is.
 */
type ResolveSrc = (src: string, shown: AbortSignal) => string | Promise<string>;

const MarkdownImageSrcResolverContext = createContext<ResolveSrc | null>(null);

interface MarkdownImageSrcResolverProviderProps {
  resolveSrc: ResolveSrc;
  children: ReactNode;
}

export function MarkdownImageSrcResolverProvider(props: MarkdownImageSrcResolverProviderProps) {
  return (
    <MarkdownImageSrcResolverContext value={props.resolveSrc}>
      {props.children}
    </MarkdownImageSrcResolverContext>
  );
}

/**
 * The address to draw for a picture's own; undefined until it is known. Nothing is loaded for a
 * picture without an address.
 */
export function useDisplayMarkdownImageSrc(src: string | undefined) {
  const resolveSrc = useContext(MarkdownImageSrcResolverContext);
  const [answer, setAnswer] = useState<{ src: string; address: string }>();

  // Before the frame is painted, so that an answer that is there at once shows at once.
  useLayoutEffect(() => {
    if (!resolveSrc || !src) return;
    const shown = new AbortController();
    const { signal } = shown;
    let known: string | undefined;
    const show = (address: string) => {
      if (signal.aborted) return;
      known = address;
      setAnswer({ src, address });
    };
    const ask = () => {
      const address = resolveSrc(src, signal);
      if (typeof address === "string") show(address);
      else void address.then(show);
    };
    ask();
    // What could not be had may be there when the reader comes back to it.
    window.addEventListener("focus", () => known === src && ask(), { signal });
    return () => {
      shown.abort();
      setAnswer(undefined);
    };
  }, [resolveSrc, src]);

  if (!resolveSrc || !src) return src;
  return answer?.src === src ? answer.address : undefined;
}
