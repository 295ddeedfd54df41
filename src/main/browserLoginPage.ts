const escapes: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

const escapeHtml = (text: string) =>
  text.replace(/[&<>"]/g, (character) => escapes[character] ?? "");

/** The page that the user's browser shows when it comes back from the sign-in. */
export function renderBrowserLoginCallbackPage(
  success: boolean,
  title: string,
  heading: string,
  body: string,
): string {
  return `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>
  :root { color-scheme: light; }
  body {
    display: grid; place-items: center; min-height: 100vh; margin: 0; padding: 24px;
    box-sizing: border-box; background: #fafafa; color: #232228;
    font: 14px/1.6 system-ui, "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif;
  }
  main {
    width: 100%; max-width: 400px; padding: 24px; box-sizing: border-box;
    background: #fff; border: 1px solid #e8e7eb; border-radius: 12px;
  }
  header { display: flex; align-items: center; gap: 10px; font-weight: 600; }
  .mark {
    display: grid; place-items: center; width: 28px; height: 28px;
    border-radius: 6px; background: #232228; color: #fff;
  }
  .badge { margin: 24px 0 4px; color: ${success ? "#16a34a" : "#dc2626"}; font-weight: 500; }
  h1 { margin: 0 0 8px; font-size: 20px; line-height: 1.4; }
  p { margin: 0; color: #68676e; }
</style>
</head>
<body>
<main>
  <header><span class="mark" aria-hidden="true">Z</span>Zavik Feed</header>
  <div class="badge">${success ? "已连接" : "未完成"}</div>
  <h1>${escapeHtml(heading)}</h1>
  <p>${escapeHtml(body)}</p>
</main>
</body>
</html>
`;
}
