import { useRef } from "react";
import { cn, fieldClasses } from "@/renderer/kit/classes";
import { useOpenedField } from "./openedField";

interface RenameFieldProps {
  title: string;
  label: string;
  /** Called once: with the text, or with null when the user has thought better of it. */
  onDone(text: string | null, how: "key" | "leaving"): void;
}

/** Stands in a row's place while its title is written anew. Leaving it counts as a yes. */
export function RenameField({ title, label, onDone }: RenameFieldProps) {
  const done = useRef(false);

  // A field that goes loses the focus, which is no second answer.
  function finish(text: string | null, how: "key" | "leaving") {
    if (done.current) return;
    done.current = true;
    onDone(text, how);
  }

  const field = useOpenedField((key) => {
    if (key !== "Enter" && key !== "Escape") return false;
    finish(key === "Enter" ? (field.current?.value ?? null) : null, "key");
    return true;
  });

  return (
    <input
      ref={field}
      defaultValue={title}
      aria-label={label}
      onBlur={(event) => finish(event.target.value, "leaving")}
      // The text stays where the row has it.
      className={cn(fieldClasses, "h-full w-full rounded-md bg-background pr-2 pl-7.75 text-ui")}
    />
  );
}
