/** Text documents in the application, and in a second window of the same account. */
import { chromium, type Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
import type { Fault } from "../../local-server/server/index.ts";
import { startApplication } from "../../tests/application.ts";
import { browserOptions } from "../../tests/browser.ts";
import { type OpenAccount, openAccount } from "../../tests/open-account.ts";

/** The same account in a browser. */
async function openElsewhere({ application, email, hash, name }: OpenAccount): Promise<Page> {
  const browser = await chromium.launch(browserOptions());
  onTestFinished(() => browser.close());
  const page = await (await browser.newContext()).newPage();
  await page.goto(`${application.serverAddress}/accounts`);
  const fields = { proc: "login", email, pass: `${name}'s password` };
  await page.evaluate((fields) => fetch("/accounts", { method: "POST", body: new URLSearchParams(fields) }), fields);
  await page.goto(`${application.serverAddress}/${hash}`);
  await page.locator("#menuStack input.new").first().waitFor();
  return page;
}

async function createDocument(page: Page): Promise<void> {
  await page.locator("#menuStack input.new").first().press("ArrowDown");
  await page.locator(".creationMenu [role=menuitem]").click();
  await title(page).waitFor();
  await expect.poll(() => title(page).evaluate((element) => element.contains(getSelection()!.focusNode))).toBe(true);
}

const title = (page: Page) => page.locator(".continuous-editor [data-title]");
const sections = (page: Page) => page.locator(".continuous-editor > [data-section]");
const row = (page: Page, name: string) => page.locator("#menuStack .menuItem", { hasText: name }).first();

/** Has a window ask at once what others have changed, as when somebody comes back to it. */
const comeBack = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event("focus")));

/** What goes wrong at the account server from now on. */
const setFaults = ({ application }: OpenAccount, ...faults: Fault[]) =>
  fetch(`${application.serverAddress}/test/faults`, { method: "POST", body: JSON.stringify(faults) });

it("asks before words would be lost, and saves them by itself when the server answers again", async () => {
  const open = await openAccount(await startApplication());
  const { control } = open.application;
  const { page } = open;
  page.on("pageerror", (m) => console.log("PAGEERROR", m.message, m.stack));
  const state = page.locator(".text-document-status");
  await createDocument(page);
  await page.keyboard.type("Plan");
  await row(page, "Plan").waitFor();
  await setFaults(open, { kind: "lost", proc: "text_save" });
  const lines = Array.from({ length: 10 }, (_, index) => `line ${index}`);
  for (const line of lines) {
    await page.keyboard.press("Enter");
    await page.keyboard.type(line);
  }
  await state.filter({ hasText: "Not saved." }).waitFor();
  await page.screenshot({ path: "/tmp/doc-store/4.png" });
  void control.quit();
  await expect.poll(() => control.dialogs(), { timeout: 12_000 }).toHaveLength(1);
  console.log(JSON.stringify(await control.dialogs()));
  await control.answerDialog({ response: 0 } as never);
  await setFaults(open);
  const t = Date.now();
  await state.filter({ hasText: /^Saved/ }).waitFor();
  console.log("saved after", Date.now() - t);
  void control.quit();
  expect(await open.application.ended()).toBe(0);
  await open.application.start();
  const next = await open.application.page();
  await row(next, "Plan").click();
  await expect.poll(() => sections(next).allTextContents()).toEqual([...lines, ""]);
}, 120_000);
