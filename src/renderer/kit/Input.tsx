import { Input as BaseInput } from "@base-ui/react/input";
import { Search } from "lucide-react";
import { cn, fieldClasses, type Styled } from "./classes";

type InputProps = Styled<BaseInput.Props>;

export function Input({ className, ...props }: InputProps) {
  return (
    <BaseInput
      className={cn(
        "h-11 w-full min-w-0 text-ellipsis rounded-lg bg-transparent px-3 file:mr-2 file:h-full file:border-0 file:bg-transparent file:font-medium sm:h-9",
        fieldClasses,
        className,
      )}
      {...props}
    />
  );
}

/** A field with a magnifying glass; the class goes to its frame. */
export function SearchInput({ className, ...props }: InputProps) {
  return (
    <div className={cn("relative", className)}>
      <Search className="-translate-y-1/2 pointer-events-none absolute top-1/2 left-3 text-muted-foreground" />
      <Input className="pl-9" {...props} />
    </div>
  );
}
