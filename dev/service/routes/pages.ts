import { html } from "hono/html";
import type { Base } from "../call";
import { page } from "../pages/page";
import { grantCredential } from "./plugins";

/** The web application's own pages: each only shows that the client opened the right one. */
export function servePages(web: Base): void {
  web.get("/oauth/:key", (call) => {
    grantCredential(call.req.param("key"));
    return call.html(page("授权", html`<h1>授权完成</h1><p>可以关闭这个页面，回到客户端。</p>`));
  });

  web.get("*", (call, next) => {
    if (call.req.path.startsWith("/api/")) return next();
    return call.html(
      page(
        "网页版",
        html`<h1>网页版的页面</h1><p>开发服务不包含这个页面：</p><p><code>${call.req.path}</code></p>`,
      ),
    );
  });
}
