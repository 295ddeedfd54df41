import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useMemo,
  useState,
} from "react";
import { createStore, type Store } from "../store";
import type { LightboxImage } from "./LightboxViewer";
import { MarkdownImageLightbox } from "./MarkdownImageLightbox";

interface Gallery {
  /** In the order in which they were drawn. */
  images: Store<LightboxImage[]>;
  openAt(id: string): void;
}

const LightboxContext = createContext<Gallery | null>(null);

function useLightboxContext() {
  const gallery = useContext(LightboxContext);
  if (!gallery)
    throw new Error("MarkdownImage must be used within a MarkdownImageLightboxProvider");
  return gallery;
}

/** Adds a picture to the gallery around it while it is drawn; answers how to open it there. */
export function useMarkdownImageLightboxTrigger(src: string, alt: string) {
  const { images, openAt } = useLightboxContext();
  const id = useId();
  useEffect(() => {
    images.set((others) => [...others, { id, src: "", alt: "" }]);
    return () => images.set((all) => all.filter((image) => image.id !== id));
  }, [images, id]);
  // It keeps its place when its address changes, as that of a file does once the service has it.
  useEffect(() => {
    images.set((all) => all.map((image) => (image.id === id ? { id, src, alt } : image)));
  }, [images, id, src, alt]);
  return () => openAt(id);
}

interface MarkdownImageLightboxProviderProps {
  /** Names what the pictures belong to; the viewer closes when that changes. */
  sourceKey: string;
  children: ReactNode;
}

/** Pictures that are shown together: from one in the viewer, the arrows lead to the next. */
export function MarkdownImageLightboxProvider({
  sourceKey,
  children,
}: MarkdownImageLightboxProviderProps) {
  const [images] = useState(() => createStore<LightboxImage[]>([]));
  const [open, setOpen] = useState<{ id: string; sourceKey: string }>();
  const gallery = useMemo(
    () => ({ images, openAt: (id: string) => setOpen({ id, sourceKey }) }),
    [images, sourceKey],
  );
  return (
    <LightboxContext value={gallery}>
      {children}
      {open?.sourceKey === sourceKey && (
        <MarkdownImageLightbox
          images={images}
          openId={open.id}
          onClose={() => setOpen(undefined)}
          onNavigate={(id) => setOpen({ id, sourceKey })}
        />
      )}
    </LightboxContext>
  );
}
