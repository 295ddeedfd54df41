import { mayLeave } from "@/renderer/kit/leaving";
import type { PanelOrders } from "../panelCalls";

interface Edited {
  draft: { isChanged: boolean; reset(): void };
  orders: Pick<PanelOrders, "busy" | "reset">;
  onClose(): void;
}

/** Closes a dialog in which something is edited. It stays while that is sent, or is to be kept. */
export async function closeEdited({ draft, orders, onClose }: Edited) {
  if (orders.busy || (draft.isChanged && !(await mayLeave()))) return;
  draft.reset();
  orders.reset();
  onClose();
}
