import { expect, test } from "vitest";
import { agentAvatarImageFit, resolveDesktopAssetUrl } from "./assets";

const WEB = "http://localhost:3000";
const ownCodexIcon = expect.stringMatching(/^(?!http).*codex\.svg|^data:image\/svg/);

test.each([
  ["/avatars/linyue.svg", `${WEB}/avatars/linyue.svg`],
  ["avatars/linyue.svg", `${WEB}/avatars/linyue.svg`],
  ["https://cdn.example/a.png?x=1", "https://cdn.example/a.png?x=1"],
  ["data:image/png;base64,AAAA", "data:image/png;base64,AAAA"],
  ["builtin-agent-icons/codex.svg", ownCodexIcon],
  ["https://feed.example/builtin-agent-icons/codex.svg?v=2", ownCodexIcon],
  ["/builtin-agent-icons/connector-github.svg", `${WEB}/builtin-agent-icons/connector-github.svg`],
  ["file://server/a.png", null],
  ["data: image/svg+xml,<svg/>", null],
  [" ", null],
  [undefined, null],
])("the picture %o is loaded from %o", (address, source) => {
  expect(resolveDesktopAssetUrl(address)).toEqual(source);
});

test.each([
  [" /builtin-agent-icons/cursor.png ", "contain"],
  ["/Avatars/Bot.SVG", "contain"],
  ["/avatars/bot.svg?v=2", "cover"],
  [null, "cover"],
])("%o is fitted to %s its frame", (address, fit) => {
  expect(agentAvatarImageFit(address)).toBe(fit);
});
