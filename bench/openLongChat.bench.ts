import { compare } from "./compare";
import { openChat, startWithLongChat } from "./longChats";

export const name = "Opening a chat of 500 messages until it can be scrolled, to an empty one";
export const limit = 2.2;

export async function measure() {
  const { page, close } = await startWithLongChat();
  await page.getByRole("link", { name: "空对话" }).waitFor();
  const ratio = await compare(
    () => openChat(page, "长对话", "[data-agent-message-id=long499]"),
    () => openChat(page, "空对话", "main h1.text-greeting"),
  );
  await close();
  return ratio;
}
