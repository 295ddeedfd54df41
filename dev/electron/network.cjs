const { once } = require("node:events");
const { request } = require("node:http");
const { Readable } = require("node:stream");
const { app } = require("./app.cjs");

/** The proxy with which the client was started; the system's own settings are not asked. */
const proxy = app.commandLine.getSwitchValue("proxy-server");

const resolveProxy = async () => (proxy ? `PROXY ${proxy}` : "DIRECT");

/** Opens a request by the proxy. The development service speaks plain HTTP. */
function open({ url, method, headers, signal }) {
  const { hostname, port } = new URL(`http://${proxy}`);
  const { host } = new URL(url);
  return request({ hostname, port, path: url, method, headers: { ...headers, host }, signal });
}

async function fetch(url, { body, ...init }) {
  const [reply] = await once(open({ url, ...init }).end(body ?? undefined), "response");
  const isBodyless = [204, 304].includes(reply.statusCode);
  return new Response(isBodyless ? null : Readable.toWeb(reply), {
    status: reply.statusCode,
    headers: reply.headers,
  });
}

const net = {
  request(options) {
    const sending = open(options);
    function getUploadProgress() {
      const total = sending._contentLength;
      const waiting = sending.socket?._handle?.writeQueueSize ?? total;
      return { active: true, started: true, current: Math.max(total - waiting, 0), total };
    }
    return Object.assign(sending, { getUploadProgress });
  },
};

module.exports = { fetch, net, resolveProxy };
