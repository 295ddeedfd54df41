import { mkdtempSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { _electron, type ElectronApplication, type Page } from "playwright-core";
import { electronSettings } from "../dev/electronProgram.mjs";
import { keyHeader } from "../dev/key.mjs";
import type { postedResults } from "../dev/service/computers/invocations";
import type { loggedRequests } from "../dev/service/requestLog";
import { switchesAt } from "../dev/testing/switches";

/** In the page. */
declare const window: Window;

const switches = "http://127.0.0.1:3000/__dev";

// The client then runs in the stand-in for Electron, which asks for nobody's keyring, microphone or
// attention.
process.env.DEV_HEADLESS = "1";

export interface Client {
  app: ElectronApplication;
  page: Page;
  userDataDir: string;
  close(): Promise<void>;
}

interface Start {
  /** A folder of an earlier start, to go on where that one ended. */
  userDataDir?: string;
  env?: Record<string, string>;
  /** Chromium's own switches. */
  switches?: string[];
}

/** Starts the built client. */
export async function startClient(start: Start = {}): Promise<Client> {
  const userDataDir = start.userDataDir ?? mkdtempSync(join(tmpdir(), "client-"));
  // Playwright looks for the program under this process's own settings.
  Object.assign(process.env, electronSettings());
  const app = await _electron.launch({
    args: [".", `--user-data-dir=${userDataDir}`, ...(start.switches ?? [])],
    env: {
      ...(process.env as Record<string, string>),
      DEV_KEYRING: "end-to-end tests",
      // A login shell may put the developer's own npm and agents before those that tests play.
      SHELL: "true",
      ...start.env,
    },
  });
  const page = await app.firstWindow();
  return { app, page, userDataDir, close: () => app.close() };
}

/** Starts a client that has ended once more, with all that it has stored. */
export async function startAgain(client: Client): Promise<void> {
  Object.assign(client, await startClient({ userDataDir: client.userDataDir }));
}

/** Answers the system's question for a folder. */
export const letFolderBeChosen = ({ app }: Client, folder: string): Promise<void> =>
  app.evaluate(({ dialog }, chosen) => {
    dialog.showOpenDialog = async () => ({ canceled: false, filePaths: [chosen] });
  }, folder);

/** Changes the development service behind the client's back. */
export const dev = switchesAt("http://127.0.0.1:3000");

/** Ends the development service in the middle of everything; it is back a moment later. */
export async function crashService() {
  process.kill(Number(readFileSync(join(tmpdir(), "service.pid"), "utf8")), "SIGKILL");
  const isBack = () =>
    fetch(switches).then(
      () => true,
      () => false,
    );
  while (!(await isBack())) await new Promise((resolve) => setTimeout(resolve, 50));
}

/** What the client has sent to the service; `*` in the path stands for any text. */
export async function requests(filter: { method?: string; path?: string; since?: string } = {}) {
  const reply = await fetch(`${switches}?${new URLSearchParams(filter)}`, { headers: keyHeader() });
  return ((await reply.json()) as { requests: ReturnType<typeof loggedRequests> }).requests;
}

/** The results of agents' calls that computers have posted. */
export async function results() {
  const reply = await fetch(`${switches}?path=none`, { headers: keyHeader() });
  return ((await reply.json()) as { results: ReturnType<typeof postedResults> }).results;
}

/** The address that the client hands to the system's browser because of `act`. */
export async function addressOpenedBy(
  { app }: Client,
  act: () => Promise<unknown>,
): Promise<string> {
  const opened = await app.evaluateHandle(({ shell }) => ({
    address: new Promise<string>((resolve) => {
      shell.openExternal = async (address) => resolve(address);
    }),
  }));
  await act();
  return opened.evaluate(({ address }) => address);
}

const signInButton = "#desktop-workspace-signin-cta";

/** Signs in as a person does, whose browser is already signed in to the web site as `user`. */
export async function signIn(client: Client, user = "linyue"): Promise<void> {
  const signInPage = await addressOpenedBy(client, () => client.page.click(signInButton));
  await fetch(`${signInPage}&as=${user}`);
  await client.page.locator(signInButton).waitFor({ state: "detached" });
}

/** Switches to another organisation in the account's menu. */
export async function switchOrganization({ page }: Client, name: string): Promise<void> {
  await page.getByRole("complementary").getByRole("button", { name: "林悦" }).click();
  await page.getByRole("menuitemradio", { name }).click();
  await page.getByRole("menu").waitFor({ state: "detached" });
}

/** Ends somebody's session in the account's menu. */
export async function signOut({ page }: Client, name: string): Promise<void> {
  await page.getByRole("complementary").getByRole("button", { name }).click();
  await page.getByRole("menuitem", { name: "退出登录" }).click();
  await page.locator(signInButton).waitFor();
}

/** Says something in the open chat. */
export async function ask({ page }: Client, text: string): Promise<void> {
  const composer = page.getByPlaceholder("描述你想完成的任务");
  await composer.fill(text);
  await composer.press("Enter");
}

/** Answers all that the page has told those who listen, from now on. */
export async function listen({ page }: Client): Promise<() => Promise<string[]>> {
  const said = await page.evaluateHandle(() => {
    const texts: string[] = [];
    window.document.ariaNotify = (text) => void texts.push(text);
    return texts;
  });
  return () => said.jsonValue();
}
