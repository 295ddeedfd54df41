const { once } = require("node:events");
const { request } = require("node:http");
const { Readable } = require("node:stream");
const { app } = require("./app.cjs");

/** The proxy with which the client was started; the system's own settings are not asked. */
const proxy = app.commandLine.getSwitchValue("proxy-server");

const resolveProxy = async () => (proxy ? `PROXY ${proxy}` : "DIRECT");

/** Sends a request by the proxy. The development service speaks plain HTTP. */
async function fetch(url, { method, headers, body, signal }) {
  const { hostname, port } = new URL(`http://${proxy}`);
  const { host } = new URL(url);
  const options = { hostname, port, path: url, method, headers: { ...headers, host }, signal };
  const sent = Buffer.from(await new Response(body).arrayBuffer());
  const [reply] = await once(request(options).end(sent), "response");
  const isBodyless = [204, 304].includes(reply.statusCode);
  return new Response(isBodyless ? null : Readable.toWeb(reply), {
    status: reply.statusCode,
    headers: reply.headers,
  });
}

module.exports = { fetch, resolveProxy };
