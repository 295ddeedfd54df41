import { type DragEvent, useState } from "react";

const carriesFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes("Files");

/**
 * Lets files be dropped on an element. Where they are not wanted they are still claimed, or the
 * window would take them as a page to open.
 */
export function useFileDrop(
  enabled: boolean,
  onFiles: (files: FileList, event: DragEvent) => void,
) {
  const [isOver, setIsOver] = useState(false);

  function claim(event: DragEvent) {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    event.stopPropagation();
    event.dataTransfer.dropEffect = enabled ? "copy" : "none";
    setIsOver(enabled);
  }

  const handlers = {
    onDragEnter: claim,
    onDragOver: claim,
    onDragLeave(event: DragEvent) {
      const { currentTarget, relatedTarget } = event;
      if (!currentTarget.contains(relatedTarget as Node | null)) setIsOver(false);
    },
    onDrop(event: DragEvent) {
      if (!carriesFiles(event)) return;
      event.preventDefault();
      event.stopPropagation();
      setIsOver(false);
      if (enabled) onFiles(event.dataTransfer.files, event);
    },
  };
  return { isOver: isOver && enabled, handlers };
}
