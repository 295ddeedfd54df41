import { type ReactNode, useId } from "react";
import { cn } from "@/renderer/kit/classes";
import { Bead } from "@/renderer/kit/Status";

interface SettingsGroupProps {
  title: string;
  children: ReactNode;
  /** Stands at the end of the heading. */
  action?: ReactNode;
}

/** A heading with a frame of rows under it. */
export function SettingsGroup({ title, children, action }: SettingsGroupProps) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId}>
      <header className="flex h-7 items-center justify-between">
        <h2 id={headingId}>{title}</h2>
        {action}
      </header>
      <div className="divide-y rounded-xl border">{children}</div>
    </section>
  );
}

interface SettingsRowProps {
  label: string;
  children: ReactNode;
  /** For lists, codes and long texts: they start beside the label, or below it where it is narrow. */
  wrap?: boolean;
}

export function SettingsRow({ label, children, wrap = false }: SettingsRowProps) {
  return (
    <div
      className={cn(
        "flex flex-wrap gap-x-6 gap-y-2 pr-3 pl-4",
        wrap ? "py-3" : "min-h-11 items-center py-1.5",
      )}
    >
      <span className={wrap ? "w-38 shrink-0" : undefined}>{label}</span>
      <div
        className={
          wrap ? "min-w-0 flex-1 basis-72" : "ml-auto flex flex-wrap items-center justify-end gap-2"
        }
      >
        {children}
      </div>
    </div>
  );
}

/** A word on how something stands, with the bead of an online or offline state. */
export function SettingsState(props: { online: boolean; title?: string; children: string }) {
  const { online, title, children } = props;
  return (
    <span title={title} className="flex items-center gap-1.5">
      <Bead state={online ? "online" : "offline"} />
      {children}
    </span>
  );
}

/** Says why something has failed, however long the reason is. */
export function SettingsError({ children }: { children: string }) {
  return (
    <p role="alert" className="wrap-anywhere text-destructive">
      {children}
    </p>
  );
}
