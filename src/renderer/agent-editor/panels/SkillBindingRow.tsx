import type { ReactNode } from "react";

interface SkillBindingRowProps {
  title: string;
  status: string;
  description: string;
  /** Buttons and links at the end of the row. */
  children: ReactNode;
}

export function SkillBindingRow({ title, status, description, children }: SkillBindingRowProps) {
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-1 px-4 py-2.5">
      <div className="min-w-0 flex-1 basis-52">
        <p className="flex items-baseline gap-2">
          <b className="truncate" title={title}>
            {title}
          </b>
          <span className="shrink-0 text-muted-foreground text-xs">{status}</span>
        </p>
        {description && (
          <p className="line-clamp-2 text-muted-foreground text-xs/5" title={description}>
            {description}
          </p>
        )}
      </div>
      <div className="flex items-center gap-2">{children}</div>
    </li>
  );
}
