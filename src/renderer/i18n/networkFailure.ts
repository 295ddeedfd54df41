// "net:fetch" is the host's channel for requests: whatever fails there never reached the service.
const NETWORK_FAILURE_RE =
  /fetch failed|net:fetch|network request failed|econnreset|econnrefused|etimedout|enotfound|socket hang up|other side closed|und_err_|net::err_/i;

const IPC_INVOKE_PREFIX_RE = /^Error invoking remote method '[^']+':\s*/i;

/** The host's own words, without what the bridge puts before the text of a failed request. */
export function stripIpcInvokePrefix(message: string) {
  return message
    .replace(IPC_INVOKE_PREFIX_RE, "")
    .replace(/^Error:\s*/i, "")
    .trim();
}

export function isDesktopNetworkFailureMessage(message: string) {
  return NETWORK_FAILURE_RE.test(message);
}
