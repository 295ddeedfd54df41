/** Words for something that runs: a light in the colour of the sheet passes over them. */
export function RunningText({ children }: { children: string }) {
  return (
    <span className="relative truncate after:absolute after:inset-0 after:animate-sweep after:bg-linear-to-r after:from-transparent after:via-background/80 after:to-transparent in-[button:hover]:after:hidden">
      {children}
    </span>
  );
}
