import { DesktopHttpError, type ServiceCredentials } from "@/renderer/client/http";
import { callService } from "@/renderer/client/session/calls";
import { useAction } from "@/renderer/kit/action";
import { failureText } from "../failureText";

type Call<Reply> = (credentials: ServiceCredentials) => Promise<Reply>;

function loadFailureText(error: unknown) {
  if (error instanceof SyntaxError) return "服务返回了无效数据";
  const status = error instanceof DesktopHttpError ? error.status : "";
  return failureText(error, `请求失败（HTTP ${status}）`);
}

/** Loads what a panel shows; a failure says why in words for the screen. */
export async function loadMemoryPanelResource<Reply>(load: Call<Reply>) {
  try {
    return await callService(load);
  } catch (error) {
    throw new Error(loadFailureText(error));
  }
}

interface Making<Row, Made> {
  /** What was there before, if that could be loaded. */
  known: Row[] | undefined;
  make(): Promise<Made>;
  list(): Promise<Row[]>;
  isIt(row: Row): boolean;
}

/** Makes something new. When the answer is lost, the list tells whether it is there already. */
export async function makeOnce<Row extends { id: string }, Made>(making: Making<Row, Made>) {
  const { known, make, list, isIt } = making;
  try {
    return await make();
  } catch (error) {
    if (error instanceof DesktopHttpError || !known) throw error;
    const rows = await list();
    const made = rows.find((row) => isIt(row) && !known.some(({ id }) => id === row.id));
    if (!made) throw error;
    return made;
  }
}

/**
 * What the user orders in a panel, each order under the name of its row. `reload` shows what has
 * become of an order whose answer is lost.
 */
export function usePanelOrders(reload: () => unknown) {
  const { run, ...state } = useAction<string>();

  /** `refused` is said when the answer gives no reason; `take` gets the answer. */
  function order<Reply>(
    row: string,
    refused: string,
    call: Call<Reply>,
    take: (reply: Reply) => unknown,
  ) {
    async function carryOut() {
      try {
        return await callService(call);
      } catch (error) {
        if (!(error instanceof DesktopHttpError)) void reload();
        const isSenseless = error instanceof SyntaxError;
        throw new Error(isSenseless ? refused : failureText(error, refused));
      }
    }
    return run(async () => take(await carryOut()), row);
  }

  return { ...state, order };
}

export type PanelOrders = ReturnType<typeof usePanelOrders>;
