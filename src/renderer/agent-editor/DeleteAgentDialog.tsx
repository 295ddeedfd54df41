import { AlertDialog } from "@base-ui/react/alert-dialog";
import { useRef } from "react";
import { Button } from "@/renderer/kit/Button";
import {
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import type { AgentFormState } from "./useAgentForm";

interface DeleteAgentDialogProps {
  form: AgentFormState;
  open: boolean;
  onClose(): void;
}

/** Asks before an agent is deleted, and stays until it is. */
export function DeleteAgentDialog({ form, open, onClose }: DeleteAgentDialogProps) {
  const { values, busy, failure, remove } = form;
  const keep = useRef<HTMLButtonElement>(null);
  return (
    <AlertDialog.Root open={open} onOpenChange={(next) => next || busy || onClose()}>
      {/* A stray Enter must not destroy anything. */}
      <DialogContent showCloseButton={false} initialFocus={keep}>
        <DialogHeader>
          <DialogTitle className="text-pretty leading-6">
            删除「{values.name.trim() || "此数字员工"}」？
          </DialogTitle>
          <DialogDescription>删除不可恢复。</DialogDescription>
        </DialogHeader>
        {failure && (
          <p role="alert" className="wrap-anywhere text-destructive">
            {failure}
          </p>
        )}
        <DialogFooter>
          <Button ref={keep} variant="outline" size="sm" disabled={busy} onClick={onClose}>
            取消
          </Button>
          <Button variant="destructive" size="sm" busy={busy} onClick={remove}>
            删除
          </Button>
        </DialogFooter>
      </DialogContent>
    </AlertDialog.Root>
  );
}
