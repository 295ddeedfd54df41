/**
 * The environment in which packages fetch their programs: by the proxy and with the certificates with
 * which npm has fetched the packages. Its own settings come before what the environment names.
 */
export function downloadSettings() {
  const npm = (name) => process.env[`npm_config_${name}`];
  const settings = {
    https_proxy: npm("https_proxy") || npm("proxy"),
    no_proxy: npm("noproxy"),
    NODE_EXTRA_CA_CERTS: npm("cafile"),
    ELECTRON_GET_USE_PROXY: "1",
  };
  const named = Object.entries(settings).filter(([, value]) => value);
  return { ...process.env, ...Object.fromEntries(named) };
}
