import type { ComponentProps } from "react";
import { Link } from "react-router";
import { resolveDesktopExternalHref } from "./externalHref";
import { resolveDesktopInAppPath } from "./inAppPaths";

/**
 * A link to a path of the web application: it opens the client's own screen where there is one,
 * and the system's browser elsewhere.
 */
export function WebLink({ href = "/", target = "_blank", ...options }: ComponentProps<"a">) {
  const path = resolveDesktopInAppPath(href);
  if (path) return <Link to={path} {...options} />;
  return (
    <a href={resolveDesktopExternalHref(href)} target={target} rel="noreferrer" {...options} />
  );
}
