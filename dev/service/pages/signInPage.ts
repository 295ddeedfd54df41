import { html, raw } from "hono/html";
import type { User } from "../store/people";
import { type Markup, page } from "./page";

const style = `
  form { margin-top: 20px; border-top: 1px solid var(--line); }
  button {
    display: flex; align-items: center; gap: 12px; width: 100%; padding: 10px 8px;
    border: 0; border-bottom: 1px solid var(--line); background: none;
    color: inherit; font: inherit; text-align: left; cursor: pointer;
  }
  button:hover { background: var(--hover); }
  button:focus-visible { outline: 2px solid var(--ring); outline-offset: -2px; border-radius: 6px; }
  .face {
    flex: none; display: grid; place-items: center; width: 36px; height: 36px; border-radius: 50%;
    background: var(--hover); color: var(--quiet);
  }
  b { display: block; font-weight: 600; line-height: 20px; }
  small { display: block; color: var(--quiet); font-size: 12px; line-height: 18px; }
`;

export function signInPage(users: User[], target: Record<string, string>): Markup {
  return page(
    "登录",
    html`<style>${raw(style)}</style>
<h1>以谁的身份登录？</h1>
<p>这些是示例成员。选定后会回到桌面客户端。</p>
<form action="/auth/desktop">
${Object.entries(target).map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`)}
${users.map((user) => html`<button name="as" value="${user.id}">${face(user)}<span>${names(user)}</span></button>`)}
</form>`,
  );
}

function face({ avatarUrl, displayName, email }: User): Markup {
  if (avatarUrl) return html`<img class="face" src="${avatarUrl}" alt="">`;
  return html`<span class="face">${(displayName ?? email).charAt(0)}</span>`;
}

function names({ displayName, email }: User): Markup {
  return displayName ? html`<b>${displayName}</b><small>${email}</small>` : html`<b>${email}</b>`;
}
