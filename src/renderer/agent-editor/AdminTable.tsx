import { EllipsisVertical, type LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { getAdminUiMessages } from "@/renderer/i18n/admin";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/renderer/kit/DropdownMenu";
import { IconButton } from "@/renderer/kit/IconButton";

/**
 * A list of records in columns. Columns that a narrow tab has no room for are `wide-only`, and
 * their facts then stand under the row's main cell.
 */
export function AdminResponsiveTable({ className, ...props }: ComponentProps<"table">) {
  return (
    <div className="overflow-hidden rounded-xl border">
      <table className={cn("w-full table-fixed text-left", className)} {...props} />
    </div>
  );
}

interface CellProps {
  /** Shown only where the tab is wide. */
  wideOnly?: boolean;
}

const cellClasses = ({ wideOnly }: CellProps) =>
  cn("truncate px-3 first:pl-4", wideOnly && "hidden @xl:table-cell");

export function AdminTableHead({
  wideOnly,
  className,
  ...props
}: ComponentProps<"th"> & CellProps) {
  return (
    <th
      className={cn(
        cellClasses({ wideOnly }),
        "h-8 font-normal text-muted-foreground text-xs",
        className,
      )}
      {...props}
    />
  );
}

export function AdminTableRow({ className, ...props }: ComponentProps<"tr">) {
  return <tr className={cn("border-t hover:bg-foreground/4", className)} {...props} />;
}

export function AdminTableCell({
  wideOnly,
  className,
  ...props
}: ComponentProps<"td"> & CellProps) {
  return <td className={cn(cellClasses({ wideOnly }), "h-11 py-1.5", className)} {...props} />;
}

/** Under the main cell: the facts of the columns that a narrow tab leaves out. */
export function AdminTableRowMeta({ className, ...props }: ComponentProps<"div">) {
  return (
    <div
      className={cn("@xl:hidden truncate text-muted-foreground text-xs/5", className)}
      {...props}
    />
  );
}

interface AdminTableAction {
  label: string;
  icon?: LucideIcon;
  disabled?: boolean;
  busy?: boolean;
  destructive?: boolean;
  /** A wide row offers it in another column. */
  menuOnly?: boolean;
  onSelect(): void;
}

/** The head of the column of actions; `wideWidth` is what its buttons take side by side. */
export function AdminTableActionsHead({ wideWidth }: { wideWidth: string }) {
  const text = getAdminUiMessages(useLocale().locale);
  return (
    <AdminTableHead
      className="w-13 @xl:w-(--actions) text-right"
      style={{ "--actions": wideWidth } as React.CSSProperties}
    >
      <span className="@max-xl:sr-only">{text.adminTableColActions}</span>
    </AdminTableHead>
  );
}

interface AdminTableActionsCellProps {
  actions: AdminTableAction[];
  /** The buttons tell their labels only when they are pointed at. */
  iconsOnly?: boolean;
}

/** What can be done with a record: buttons where the tab is wide, else a menu. */
export function AdminTableActionsCell({ actions, iconsOnly }: AdminTableActionsCellProps) {
  const text = getAdminUiMessages(useLocale().locale);
  return (
    <AdminTableCell className="text-right">
      <span className="hidden @xl:inline-flex gap-1">
        {actions.map(
          ({ label, icon: Icon, destructive, menuOnly, onSelect, ...state }) =>
            !menuOnly && (
              <ActionButton
                key={label}
                label={label}
                iconOnly={iconsOnly}
                className={cn(destructive && "hover:text-destructive")}
                onClick={onSelect}
                {...state}
              >
                {Icon && <Icon aria-hidden />}
              </ActionButton>
            ),
        )}
      </span>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <IconButton size="icon-xs" label={text.adminTableMoreActions} className="@xl:hidden" />
          }
        >
          <EllipsisVertical />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          {actions.map(({ label, icon: Icon, busy, disabled, destructive, onSelect }) => (
            <DropdownMenuItem
              key={label}
              disabled={busy || disabled}
              variant={destructive ? "destructive" : "default"}
              onClick={onSelect}
            >
              {Icon && <Icon aria-hidden />}
              {label}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    </AdminTableCell>
  );
}

interface ActionButtonProps extends ComponentProps<typeof Button> {
  label: string;
  iconOnly?: boolean;
}

function ActionButton({ label, iconOnly, children, ...props }: ActionButtonProps) {
  if (iconOnly) {
    return (
      <IconButton size="icon-xs" label={label} {...props}>
        {children}
      </IconButton>
    );
  }
  return (
    <Button size="xs" variant="ghost" {...props}>
      {children}
      {label}
    </Button>
  );
}
