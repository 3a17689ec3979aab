/*
 * Signs in to the application in the two ways that involve something outside it: a code or link
 * sent by e-mail, and approval in a browser. Each test opens its own application and a tab in a
 * shared Chromium. The account is first registered in that tab, and the application then signs in
 * to it. The steps depend on each other, so each waits for a visible result before the next
 * begins.
 */
import { type Browser, chromium, type Page } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Application } from "../application.ts";
import { browserOptions } from "../browser.ts";
import { openApplication } from "../open-account.ts";

let browser: Browser;
beforeAll(async () => {
  // One browser serves both tests, but browser.newPage gives each tab its own context, so the
  // cookies of "ada" and "bea" stay separate.
  browser = await chromium.launch(browserOptions());
});
afterAll(() => browser.close());

/** Registers an account in a browser, which stays signed in there. */
async function register(page: Page, { serverAddress }: Application, name: string): Promise<void> {
  await page.goto(`${serverAddress}/accounts#sign-up`);
  await page.locator("#registerName").fill(name);
  await page.locator("#registerEmail").fill(`${name}@example.org`);
  await page.locator("#registerPassword").fill("a long password");
  await page.keyboard.press("Enter");
  // The name appears once the account is signed in, so callers can rely on the account when this
  // returns.
  await page.locator(".accountName").waitFor();
}

it("signs in with the code from an e-mail, even after a reload, or with its link", async () => {
  const { application, page } = await openApplication();
  const tab = await browser.newPage();
  await register(tab, application, "ada");

  await page.locator("#emailLoginOption").click();
  await page.locator("#emailLoginEmail").fill("ada@example.org");
  await page.keyboard.press("Enter");
  await page.getByText("Your six-digit code is on its way.").waitFor();
  await page.reload();
  // The code is typed with the keyboard below and not into a certain field, so the field must have
  // the focus again after the reload.
  await page.locator("#emailLoginCode:focus").waitFor();
  const answer = await fetch(`${application.serverAddress}/outbox`, { headers: { accept: "application/json" } });
  const [mail] = (await answer.json()) as { text: string }[];
  // With the m flag, the code must fill a line of its own: a line "123456" matches, "Code: 123456"
  // doesn't. If there is no match, the empty default lets the test fail at a later step.
  const [code = ""] = /^\d{6}$/m.exec(mail!.text) ?? [];
  const [link = ""] = /^http\S+$/m.exec(mail!.text) ?? [];
  await page.keyboard.type(code);
  await page.keyboard.press("Enter");
  await page.locator(".accountName", { hasText: "ada" }).waitFor();

  // Using the code or the link invalidates both.
  await tab.goto(link);
  await tab.locator("#emailLoginSubmit:focus").waitFor();
  expect(tab.url()).not.toContain("#");
  await tab.keyboard.press("Enter");
  await tab.getByText("This code or link is invalid, expired, or already used.").waitFor();
});

it("signs in after approval in a browser", async () => {
  const { application, page } = await openApplication();
  await page.locator(".extensionAuthRow").click();
  await page.getByRole("button", { name: "Open browser" }).click();
  // The control records the application's calls, so the address can be read from there. It is
  // undefined until the call has been made, which is why it is polled.
  const opened = async () => (await application.control.calls()).find(({ name }) => name === "shell.openExternal");
  await expect.poll(opened).toBeDefined();
  await application.control.blurWindows();

  const tab = await browser.newPage();
  await register(tab, application, "bea");
  await tab.goto(String((await opened())!.args[0]));
  await tab.getByLabel("this request is expected").check();
  await tab.locator(".userRow").click();
  await tab.getByText("Login approved").waitFor();

  // The windows lost the focus before the approval and get it back only now, as when a user
  // returns from the browser.
  await application.control.focusWindow((await application.window()).id);
  await page.locator(".accountName", { hasText: "bea" }).waitFor();
});
