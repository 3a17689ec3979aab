/** Text documents in the application, and in a second window of the same account */
import { chromium, type Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
import type { Fault } from "../../local-server/server/index.ts";
import { startApplication } from "../../tests/application.ts";
import { browserOptions } from "../../tests/browser.ts";
import { newDevice, type OpenAccount, openAccount } from "../../tests/open-account.ts";

/**
 * Opens a page of the account server in a browser where an account is signed in, by default that of the application.
 */
async function openElsewhere({ application, email, hash, name }: OpenAccount, path = hash): Promise<Page> {
  const browser = await chromium.launch(browserOptions());
  onTestFinished(() => browser.close());
  const page = await (await browser.newContext()).newPage();
  await page.goto(`${application.serverAddress}/accounts`);
  const fields = { proc: "login", email, pass: `${name}'s password` };
  await page.evaluate((fields) => fetch("/accounts", { method: "POST", body: new URLSearchParams(fields) }), fields);
  await page.goto(`${application.serverAddress}/${path}`);
  await page.locator("#menuStack .menuItem").first().waitFor();
  return page;
}

/** The first line is its title, the others are paragraphs. */
async function createDocument(page: Page, ...lines: string[]): Promise<void> {
  await page.locator("#menuStack input.new").last().press("ArrowDown");
  await page.locator(".creationMenu [role=menuitem]").click();
  await title(page).waitFor();
  await expect.poll(() => title(page).evaluate((element) => element.contains(getSelection()!.focusNode))).toBe(true);
  for (const [index, line] of lines.entries()) {
    if (index) await page.keyboard.press("Enter");
    await page.keyboard.type(line);
  }
}

const title = (page: Page) => page.locator(".continuous-editor > [data-title]");
const sections = (page: Page) => page.locator(".continuous-editor > [data-section]");
const row = (page: Page, name: string) => page.locator("#menuStack .menuItem", { hasText: name }).first();

/** Makes a window load others' changes immediately, as when the user returns to it. */
const comeBack = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event("focus")));

/** Sets the faults that the account server simulates from now on. */
const setFaults = ({ application }: OpenAccount, ...faults: Fault[]) =>
  fetch(`${application.serverAddress}/test/faults`, { method: "POST", body: JSON.stringify(faults) });

it("keeps every word when a panel is closed immediately, and when two windows edit the same paragraph", async () => {
  const open = await openAccount();
  const { page } = open;
  await createDocument(page, "Plan", "bread");
  // Another document replaces the panel before anything was saved.
  await createDocument(page);
  await page.reload();
  await row(page, "Plan").click();
  await expect.poll(() => sections(page).allTextContents()).toEqual(["bread", ""]);

  const other = await openElsewhere(open);
  await row(other, "Plan").click();
  await sections(other).first().click();
  await other.keyboard.press("End");
  await other.keyboard.type(" butter");
  await sections(page).first().click();
  await page.keyboard.press("Home");
  await page.keyboard.type("Fresh ");
  const bothSay = (text: string) =>
    Promise.all(
      [page, other].map((window) =>
        expect
          .poll(async () => {
            await comeBack(window);
            return sections(window).first().textContent();
          })
          .toBe(text),
      ),
    );
  await bothSay("Fresh bread butter");
  for (const _letter of "Fresh ") await page.keyboard.press("Control+z");
  await bothSay("bread butter");
}, 60_000);

it("keeps the lines in view that the user writes and reads, even in a long document", async () => {
  const open = await openAccount();
  const { page } = open;
  await createDocument(page, "Plan", "bread");
  await row(page, "Plan").waitFor();
  const other = await openElsewhere(open);
  await row(other, "Plan").click();

  // Another window adds lines above the one that is being edited.
  await title(other).click();
  for (let line = 0; line < 40; line++) await other.keyboard.press("Enter");
  const written = page.locator(".continuous-editor > [data-section]", { hasText: "bread" });
  await expect
    .poll(async () => {
      await comeBack(page);
      return sections(page).count();
    })
    .toBe(42);
  const place = await written.boundingBox();
  expect(place!.y + place!.height).toBeLessThan(await page.evaluate(() => innerHeight));

  // After scrolling in full screen, the list beside the document is still in the same position.
  await other.setViewportSize({ width: 1000, height: 240 });
  await other.mouse.move(100, 150);
  await other.mouse.wheel(0, 30);
  const list = other.locator("#menuStack .menuList").first();
  const fullScreen = other.getByRole("button", { name: /full screen/i });
  await fullScreen.click();
  await other.mouse.wheel(0, 900);
  const before = await list.boundingBox();
  await fullScreen.click();
  await expect.poll(() => other.locator(".text-document-overlay").count()).toBe(0);
  expect(await list.boundingBox()).toEqual(before);

  // The caret comes into view after pasting a long text, even beside the end of a long list.
  const input = page.locator("#menuStack input.new").last();
  for (let item = 0; item < 25; item++) {
    await input.fill(`Folder ${item}`);
    await input.press("Enter");
  }
  await written.click();
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Control+x");
  await input.scrollIntoViewIfNeeded();
  await page.keyboard.press("Control+v");
  await sections(page).nth(40).waitFor();
  const end = await sections(page).last().boundingBox();
  expect(end!.y).toBeLessThan(await page.evaluate(() => innerHeight));

  // Below a long text, the whole bookmark picker is in view.
  await page.getByRole("button", { name: "Add a section" }).last().press("Enter");
  await page.getByText("Bookmark", { exact: true }).click();
  await page.keyboard.type("/");
  const offers = page.locator(".document-bookmark-list");
  await expect
    .poll(async () => {
      const { height, y } = (await offers.boundingBox())!;
      return height > 200 && y + height < (await page.evaluate(() => innerHeight));
    })
    .toBe(true);
}, 60_000);

it("deletes the selected text, not the document, if the mouse was released beside the panel", async () => {
  const { page } = await openAccount();
  await createDocument(page, "Plan", "bread");
  await sections(page)
    .first()
    .hover({ position: { x: 1, y: 10 } });
  await page.mouse.down();
  const line = (await sections(page).first().boundingBox())!;
  const panel = (await page.locator(".text-document-panel").boundingBox())!;
  await page.mouse.move(panel.x + panel.width + 30, line.y + 10, { steps: 5 });
  await page.mouse.up();
  await page.keyboard.press("Delete");
  await expect.poll(() => sections(page).allTextContents()).toEqual(["", ""]);
});

it("keeps what is typed while a new document is being created and its code is loading", async () => {
  const open = await openAccount();
  const { page } = open;
  await page.route("**/*.js", async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    await route.continue();
  });
  await setFaults(open, { kind: "delay", proc: "text_create", delay: 700, times: 1 });
  await page.locator("#menuStack input.new").last().press("ArrowDown");
  await page.keyboard.press("Enter");
  await page.keyboard.type("Plan B");
  await page.keyboard.press("Enter");
  await page.keyboard.type("milk");
  await expect
    .poll(async () => [await title(page).textContent(), await sections(page).first().textContent()])
    .toEqual(["Plan B", "milk"]);
  await page.unrouteAll({ behavior: "wait" });
}, 60_000);

it("asks before text would be lost, and saves it automatically when the server responds again", async () => {
  const open = await openAccount(await startApplication());
  const { control } = open.application;
  const { page } = open;
  const state = page.locator(".text-document-status");
  await createDocument(page, "Plan");
  await row(page, "Plan").waitFor();
  await setFaults(open, { kind: "lost", proc: "text_save" });
  const lines = Array.from({ length: 10 }, (_, index) => `line ${index}`);
  for (const line of lines) {
    await page.keyboard.press("Enter");
    await page.keyboard.type(line);
  }
  await state.filter({ hasText: "Not saved." }).waitFor();
  // Without a listener, Playwright would dismiss the dialog and close the page.
  page.on("dialog", () => {});
  void control.quit();
  await expect.poll(() => control.dialogs(), { timeout: 12_000 }).toHaveLength(1);
  await control.answerDialog(0);
  await setFaults(open);
  await state.filter({ hasText: /^Saved/ }).waitFor();
  void control.quit();
  expect(await open.application.ended()).toBe(0);
  await open.application.start();
  const next = await open.application.page();
  await row(next, "Plan").click();
  await expect.poll(() => sections(next).allTextContents()).toEqual([...lines, ""]);
}, 120_000);

it("shows each user where the other one is writing, and hands over a section", async () => {
  const open = await openAccount();
  const { application, hash, name, page } = open;
  const input = page.locator("#menuStack input.new");
  await input.fill("Garden");
  await input.press("Enter");
  await row(page, "Garden").click();
  await expect.poll(() => input.count()).toBe(2);

  const owner = newDevice(application);
  await owner.postTo("/accounts", "login", { email: open.email, pass: `${name}'s password` });
  const guest = newDevice(application);
  const guestHash = await guest.register("jonas");
  const stack_id = Number(await page.locator("#menuStack .menuList").last().getAttribute("parent_id"));
  const shared = await owner.post("generateShareURL", { stack_id, password: "" }, hash);
  const path = `w/${"path" in shared ? shared.path : ""}`;
  await owner.post("webfeed_enabled", { stack_id, enabled: "true" }, hash);
  await owner.postTo(`/${path}`, "web_feed_access_add", { email: "jonas@example.org", role: "write" });

  await createDocument(page);
  await page.keyboard.type("Beds");
  await page.keyboard.press("Enter");
  await page.keyboard.type("Beans along the fence");
  await row(page, "Beds").waitFor();
  const other = await openElsewhere({ ...open, email: "jonas@example.org", name: "jonas", hash: guestHash }, path);
  await row(other, "Beds").click();
  await sections(other).first().click();
  await other.locator(".document-section-occupied", { hasText: name }).waitFor();
  await other.locator(".document-remote-caret").waitFor();
  // A section that another user is editing can't be changed.
  await other.keyboard.type("Peas");
  const controls = other.locator(".document-lock-controls");
  await expect.poll(() => controls.textContent()).toContain(`${name} is editing this section.`);
  await controls.locator("button").click();
  await other.locator(".promptWindowInner .primary").click();
  await page.locator("#hard_message", { hasText: "jonas" }).waitFor();
  await expect.poll(() => other.locator(".document-section-occupied").count()).toBe(0);
  await other.keyboard.type("Peas and ");
  await expect.poll(() => sections(page).first().textContent()).toBe("Peas and Beans along the fence");
  await page.locator(".document-section-occupied", { hasText: "jonas" }).waitFor();
}, 60_000);

it("opens the sign-in when the session has expired, and has all text afterwards", async () => {
  const open = await openAccount();
  const { application, email, name, page } = open;
  await createDocument(page, "Plan", "bread");
  await page.locator(".text-document-status", { hasText: /^Saved/ }).waitFor();
  const other = newDevice(application);
  await other.postTo("/accounts", "login", { email, pass: `${name}'s password` });
  await other.post("revoke_other_tokens", { pass: `${name}'s password` }, open.hash);
  await page.keyboard.type(" and butter");
  await page.locator("#loginEmail").fill(email);
  await page.locator("#loginPassword").fill(`${name}'s password`);
  await page.keyboard.press("Enter");
  await row(page, "Plan").click();
  await expect.poll(() => sections(page).allTextContents()).toEqual(["bread and butter", ""]);
}, 60_000);

it("reports that a document can't be loaded or created offline, and opens it when the network is back", async () => {
  const open = await openAccount();
  await createDocument(open.page);
  await open.page.keyboard.type("Plan");
  await open.page.locator(".text-document-status", { hasText: /^Saved/ }).waitFor();
  const page = await openElsewhere(open);
  await page.context().setOffline(true);
  await row(page, "Plan").click();
  await page.locator(".text-document-panel [role=alert]").waitFor();
  await page.context().setOffline(false);
  await page.keyboard.press("Escape");
  await row(page, "Plan").click();
  await expect.poll(() => title(page).textContent()).toBe("Plan");

  // A new document can't be created without a network either.
  await page.context().setOffline(true);
  await page.locator("#menuStack input.new").first().press("ArrowDown");
  await page.locator(".creationMenu [role=menuitem]").click();
  await page.getByText("The document could not be created.").waitFor();
});
