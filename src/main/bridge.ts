import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from "electron";
import type { HostEvent, Message, Request } from "@/bridge/operation";
import { isClientPage } from "./window/clientPage";
import { getMainWindow } from "./window/mainWindow";

/** Other pages, and frames within the page, are not answered. */
function isFromClientPage({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean {
  return (
    sender === getMainWindow()?.webContents &&
    senderFrame !== null &&
    senderFrame.parent === null &&
    isClientPage(senderFrame.url)
  );
}

/**
 * Answers a request of the page. What the handler throws reaches the page as
 * `Error invoking remote method '<channel>': Error: <text>`.
 */
export function handle<Call extends (...args: never[]) => unknown>(
  { channel }: Request<Call>,
  handler: (...args: Parameters<Call>) => ReturnType<Call> | Promise<ReturnType<Call>>,
): void {
  ipcMain.handle(channel, async (event, ...args) => {
    if (!isFromClientPage(event)) throw new Error("Only the client's own page is answered");
    try {
      return await handler(...(args as Parameters<Call>));
    } catch (error) {
      // Other kinds of error would put their own name in front of the text.
      throw new Error(error instanceof Error ? error.message : String(error), { cause: error });
    }
  });
}

/** Hears a message of the page. */
export function listen<Value>({ channel }: Message<Value>, listener: (value: Value) => void): void {
  ipcMain.on(channel, (event, value) => {
    if (isFromClientPage(event)) listener(value);
  });
}

/** Tells the page of the main window, when there is one. */
export function sendToPage<Payload>(
  { channel }: HostEvent<Payload>,
  ...payload: Payload extends void ? [] : [Payload]
): void {
  getMainWindow()?.webContents.send(channel, ...payload);
}
