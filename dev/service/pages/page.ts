import { html, raw } from "hono/html";
import type { HtmlEscapedString } from "hono/utils/html";

export type Markup = HtmlEscapedString | Promise<HtmlEscapedString>;

const style = `
  :root {
    color-scheme: light dark;
    --window: light-dark(#fafafa, #232228);
    --sheet: light-dark(#fff, #1e1d21);
    --ink: light-dark(#232228, #f0eff3);
    --quiet: light-dark(#68676e, #a5a3ab);
    --line: light-dark(#e8e7eb, #34333a);
    --hover: light-dark(#f0f0f3, #2f2e35);
    --ring: light-dark(#6f8fdc, #7f9ce0);
  }
  * { box-sizing: border-box; }
  body {
    margin: 0; min-height: 100vh; padding: 8px; background: var(--window); color: var(--ink);
    font: 14px/1.6 -apple-system, "Segoe UI", Inter, "PingFang SC", "Microsoft YaHei UI",
      "Noto Sans CJK SC", system-ui, sans-serif;
    text-autospace: normal;
  }
  main {
    display: grid; align-content: center; min-height: calc(100vh - 16px); padding: 40px 24px;
    background: var(--sheet); border: 1px solid var(--line); border-radius: 10px;
  }
  .column { width: 100%; max-width: 420px; margin: auto; }
  .brand { display: flex; align-items: center; gap: 10px; font-weight: 600; }
  h1 { margin: 28px 0 4px; font-size: 22px; line-height: 30px; font-weight: 600; }
  p { margin: 0; color: var(--quiet); }
  code { font: 13px/1.6 ui-monospace, Menlo, Consolas, monospace; overflow-wrap: anywhere; }
`;

const mark = raw(
  '<svg width="24" height="24" viewBox="0 0 32 32" aria-hidden="true"><rect width="32" height="32" rx="7" fill="var(--ink)"/><path d="M16 7v18" stroke="#8f8e97" stroke-width="1.5"/><g fill="var(--sheet)"><circle cx="16" cy="10" r="2.25"/><circle cx="16" cy="16" r="2.25"/><circle cx="16" cy="22" r="2.25"/></g></svg>',
);

/** The frame of every page that this service shows in a browser. */
export function page(title: string, content: Markup): Markup {
  return html`<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} · Zavik Feed</title>
<style>${raw(style)}</style>
</head>
<body><main><div class="column"><div class="brand">${mark}Zavik Feed</div>${content}</div></main></body>
</html>`;
}
