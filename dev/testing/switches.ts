import { keyHeader } from "../key.mjs";

/** Makes the call by which a test steers the development service at an address. */
export const switchesAt =
  (address: string, send: (request: Request) => Response | Promise<Response> = fetch) =>
  async <Reply>(change: object): Promise<Reply> => {
    const body = JSON.stringify(change);
    const request = { method: "POST", headers: keyHeader(), body };
    const reply = await send(new Request(`${address}/__dev`, request));
    if (!reply.ok) throw new Error(`The development service refuses ${body}.`);
    return (await reply.json()) as Reply;
  };
