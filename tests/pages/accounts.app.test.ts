/*
 * Runs the account pages end to end in a real Chromium. One browser is launched for the whole
 * file. Each test opens its own account, whose `page` is signed in, and uses `newTab` for a second
 * visitor who shares no cookies or storage with it. The tests drive both sides and read the
 * server's outbox over HTTP when a code or link arrives by mail. Steps depend on order: a mail is
 * read only after the page has reported that it was sent.
 */
import { type Browser, chromium, type Page } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import { browserOptions } from "../browser.ts";
import { type OpenAccount, openAccount } from "../open-account.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await chromium.launch(browserOptions());
});
afterAll(() => browser.close());

/** Opens a browser in which no account is signed in. */
async function newTab(address: string): Promise<Page> {
  // A new context has its own cookies and storage. A second page in an existing context would
  // share the sign-in.
  const tab = await (await browser.newContext()).newPage();
  await tab.goto(address);
  return tab;
}

async function openSettings(page: Page, name: string): Promise<void> {
  await page.locator("#settings").click();
  await page.locator(`#settings${name}`).click();
}

async function lastMail({ application }: OpenAccount): Promise<string> {
  const answer = await fetch(`${application.serverAddress}/outbox`, { headers: { accept: "application/json" } });
  // Takes the first entry of the outbox. With an empty outbox `mail` is undefined, and the next
  // line throws.
  const [mail] = (await answer.json()) as { text: string }[];
  return mail!.text;
}

async function logIn(tab: Page, email: string, password: string): Promise<void> {
  await tab.locator("#loginEmail").fill(email);
  await tab.locator("#loginPassword").fill(password);
  await tab.keyboard.press("Enter");
}

it("lets another browser sign in with a link, and closes the account there when it is deleted", async () => {
  const account = await openAccount();
  const { name, page } = account;
  await openSettings(page, "Security");
  await page.locator("#showLoginLink").click();
  await page.getByRole("button", { name: "Create sign-in link" }).click();
  const field = page.locator(".deviceLoginLinkRow input");
  // The field is polled because the link appears some time after the click; reading it at once
  // could return an empty value.
  await expect.poll(() => field.inputValue()).toContain("/login-link/");
  const tab = await newTab(await field.inputValue());
  await tab.locator("strong", { hasText: name }).waitFor();
  await tab.locator(".qrLoginConfirm").click();
  await tab.locator(".accountName", { hasText: name }).waitFor();
  await page.getByText("The other device is logged in.").waitFor();

  await openSettings(tab, "Account");
  await tab.locator("#deleteAccount").click();
  await tab.keyboard.type("delete my account");
  await tab.keyboard.press("Enter");
  // `keyboard.type` writes to whatever has the focus, so the password must wait until its field is
  // focused.
  await tab.locator("input.promptWindowText[type=password]:focus").waitFor();
  await tab.keyboard.type(`${name}'s password`);
  await tab.keyboard.press("Enter");
  await tab.getByText("This account has been deleted.").waitFor();
  // Simulates the user's return to the first window, which then has to show the deletion without a
  // reload.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await page.getByText("This account has been deleted.").waitFor();
  for (const each of [page, tab]) {
    const stored = await each.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }));
    expect(stored).not.toContain(account.hash);
  }
});

it("asks for a code after the password, even after a reload", async () => {
  const account = await openAccount();
  const { application, email, name, page } = account;
  await openSettings(page, "Security");
  // The wait starts before the click, as a quick response could otherwise arrive unnoticed.
  // Requests without a body count as no match.
  const saved = page.waitForResponse((response) => response.request().postData()?.includes("proc=twoFactor") ?? false);
  await page.locator("#twoFactorSlider ._xyselect-handle").click();
  await saved;
  const tab = await newTab(`${application.serverAddress}/accounts`);
  await logIn(tab, email, `${name}'s password`);
  await tab.locator(".sentTime", { hasText: "sent" }).waitFor();
  await tab.reload();
  await tab.locator(".sentTime", { hasText: "sent" }).waitFor();
  // With the `m` flag, the pattern finds a line of exactly six digits, not digits within a
  // sentence.
  await tab.locator(".enter-code-input").fill(/^\d{6}$/m.exec(await lastMail(account))![0]);
  await tab.keyboard.press("Enter");
  await tab.locator(".accountName", { hasText: name }).waitFor();
});

it("sets a forgotten password with an e-mail, and signs out all other devices", async () => {
  const account = await openAccount();
  const { application, email, name, page } = account;
  const other = await newTab(`${application.serverAddress}/accounts`);
  await other.locator("#forgotPassword").click();
  await other.locator("#forgotEmail").fill(email);
  await other.keyboard.press("Enter");
  await other.getByText("Check your e-mail").waitFor();
  // Picks the line of the mail that consists of nothing but an address.
  await other.goto(/^http\S+$/m.exec(await lastMail(account))![0]);
  await other.locator("#password").fill("a new password");
  await other.keyboard.press("Enter");
  await other.locator(".openAccount").click();
  await other.locator(".accountName", { hasText: name }).waitFor();
  // The first browser was signed in until now. After the reload it has to show the login form.
  await page.reload();
  await page.locator("#loginEmail").waitFor();
});
