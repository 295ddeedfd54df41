import type { ComponentProps } from "react";
import { Button } from "./Button";
import { Tooltip } from "./Tooltip";

interface IconButtonProps extends ComponentProps<typeof Button> {
  /** Says what the icon means: the tooltip's text and the button's name. */
  label: string;
}

/** A quiet button with an icon and no word. */
export function IconButton({ label, ...props }: IconButtonProps) {
  return (
    <Tooltip text={label}>
      <Button variant="ghost" size="icon-sm" aria-label={label} {...props} />
    </Tooltip>
  );
}
