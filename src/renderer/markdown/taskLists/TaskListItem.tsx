import type { ElementContent } from "hast";
import { type ComponentProps, createContext, useContext } from "react";
import { Checkbox } from "@/renderer/kit/Checkbox";
import type { ExtraProps } from "../components";
import type { InteractiveTaskLists } from "./checklist";

interface ShownTaskLists extends InteractiveTaskLists {
  /** The lines of the drawn text that are tasks. */
  lines: number[];
}

export const TaskListsContext = createContext<ShownTaskLists>({
  lines: [],
  pendingIndex: null,
  onToggle: () => {},
});

const TaskContext = createContext({ index: -1, label: "" });

/** What an item says itself, without the lists inside it. */
function labelOf(nodes: ElementContent[]): string {
  const texts = nodes.map((node) => {
    if (node.type === "text") return node.value;
    return node.type === "element" && !/^[ou]l$/.test(node.tagName) ? labelOf(node.children) : "";
  });
  return texts.join("").trim();
}

/** An item of any list. The box of a task knows by it which line it belongs to. */
export function TaskListItem({ node, ...props }: ComponentProps<"li"> & ExtraProps) {
  const { lines } = useContext(TaskListsContext);
  const item = <li {...props} />;
  if (!node || !props.className?.includes("task-list-item")) return item;
  const index = lines.indexOf((node.position?.start.line ?? 0) - 1);
  return <TaskContext value={{ index, label: labelOf(node.children) }}>{item}</TaskContext>;
}

export function TaskBox({ checked = false }: ComponentProps<"input"> & ExtraProps) {
  const { index, label } = useContext(TaskContext);
  const { pendingIndex, onToggle } = useContext(TaskListsContext);
  return (
    <Checkbox
      checked={checked}
      // A disabled box would lose the focus. It looks like one when the others have to wait for long.
      readOnly={pendingIndex !== null}
      aria-busy={pendingIndex === index}
      aria-label={label}
      className="transition-opacity aria-busy:opacity-60 data-readonly:not-aria-busy:opacity-50 data-readonly:not-aria-busy:delay-300"
      onCheckedChange={(isChecked) => onToggle(index, isChecked)}
    />
  );
}
