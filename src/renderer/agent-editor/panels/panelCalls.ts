import { DesktopHttpError } from "@/renderer/client/http";
import { carryOut } from "@/renderer/client/orders";
import { useAction } from "@/renderer/kit/action";
import { failureText } from "../failureText";

function loadFailureText(error: unknown) {
  if (error instanceof SyntaxError) return "服务返回了无效数据";
  const status = error instanceof DesktopHttpError ? error.status : "";
  return failureText(error, `请求失败（HTTP ${status}）`);
}

/** Loads what a panel shows; a failure says why in words for the screen. */
export async function loadMemoryPanelResource<Reply>(load: () => Promise<Reply>) {
  try {
    return await load();
  } catch (error) {
    throw new Error(loadFailureText(error), { cause: error });
  }
}

/**
 * What the user orders in a panel, each order under the name of its row. `reload` shows what has
 * become of an order that nobody has answered.
 */
export function usePanelOrders(reload?: () => unknown) {
  const { run, ...state } = useAction<string>();

  /** `refused` is said when the answer gives no reason; `take` gets the answer. */
  function order<Reply>(
    row: string,
    refused: string,
    call: () => Promise<Reply>,
    take: (reply: Reply) => unknown,
  ) {
    return run(async () => {
      const reply = await carryOut(call).catch((error) => {
        if (!(error instanceof DesktopHttpError)) void reload?.();
        throw new Error(failureText(error, refused));
      });
      return take(reply);
    }, row);
  }

  return { ...state, order };
}

export type PanelOrders = ReturnType<typeof usePanelOrders>;
