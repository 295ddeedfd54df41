import type { ReactNode } from "react";
import { PictureSourceContext } from "@/renderer/kit/images/displaySource";
import { servicePictures } from "./servicePictures";

/** Below it, pictures that the service keeps behind the sign-in are drawn like any other. */
export function DesktopMarkdownImageAuthProvider({ children }: { children: ReactNode }) {
  return <PictureSourceContext value={servicePictures}>{children}</PictureSourceContext>;
}
