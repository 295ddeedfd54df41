import type { ReactNode } from "react";
import { MarkdownImageSrcResolverProvider } from "@/renderer/kit/images/displaySource";
import { resolveServicePicture } from "./servicePictures";

/** Below it, pictures that the service keeps behind the sign-in are drawn like any other. */
export function DesktopMarkdownImageAuthProvider({ children }: { children: ReactNode }) {
  return (
    <MarkdownImageSrcResolverProvider resolveSrc={resolveServicePicture}>
      {children}
    </MarkdownImageSrcResolverProvider>
  );
}
