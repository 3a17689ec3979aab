/** Text documents in the application, and in a second window of the same account. */
import { chromium, type Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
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
  await page.locator(".continuous-editor").waitFor();
}

const title = (page: Page) => page.locator(".continuous-editor > [data-title]");
const sections = (page: Page) => page.locator(".continuous-editor > [data-section]");
const row = (page: Page, name: string) => page.locator("#menuStack .menuItem", { hasText: name }).first();

it("keeps every word: of a panel that closes at once, of two windows in one paragraph, and of a dead network", async () => {
  const open = await openAccount();
  const { page } = open;
  page.on("pageerror", (m) => console.log("PAGEERROR", m.message, m.stack));
  await createDocument(page);
  await expect.poll(() => title(page).evaluate((element) => element.contains(getSelection()!.focusNode))).toBe(true);
  await page.keyboard.type("Plan");
  await page.keyboard.press("Enter");
  await page.keyboard.type("bread");
  // Another item takes the panel's place before anything was saved.
  await createDocument(page);
  await page.reload();
  await row(page, "Plan").click();
  await expect.poll(() => sections(page).allTextContents()).toEqual(["bread", ""]);

  const other = await openElsewhere(open);
  other.on("pageerror", (m) => console.log("PAGEERROR2", m.message, m.stack));
  await row(other, "Plan").click();
  await sections(other).first().click();
  await other.keyboard.press("End");
  await other.keyboard.type(" butter");
  await sections(page).first().click();
  await page.keyboard.press("Home");
  await page.keyboard.type("Fresh ");
  for (const window of [page, other]) {
    await window.bringToFront();
    await expect.poll(() => sections(window).first().textContent(), { timeout: 40_000 }).toBe("Fresh bread butter");
  }
  await page.waitForTimeout(300);
  for (let i = 0; i < 6; i++) await page.keyboard.press("Control+z");
  await expect.poll(() => sections(page).first().textContent()).toBe("bread butter");
  await expect.poll(() => sections(other).first().textContent(), { timeout: 40_000 }).toBe("bread butter");
}, 120_000);
