import { createServer, type Server } from "node:http";

const PORT = 8787;

let server: Server | undefined;

/** The voice device service has a port of its own, closed until a test wants it open. */
export async function openVoiceDevice(isOpen: boolean): Promise<void> {
  const open = server;
  server = undefined;
  open?.closeAllConnections();
  if (open) await new Promise((resolve) => open.close(resolve));
  if (!isOpen) return;
  server = createServer((request, response) => {
    response.writeHead(request.method === "OPTIONS" ? 204 : 200, {
      "Access-Control-Allow-Origin": request.headers.origin ?? "*",
      "Access-Control-Allow-Headers": request.headers["access-control-request-headers"] ?? "*",
      "Content-Type": "application/json",
    });
    response.end(request.method === "OPTIONS" ? undefined : "{}");
  });
  await new Promise<void>((resolve) => server?.listen(PORT, "127.0.0.1", resolve));
}
