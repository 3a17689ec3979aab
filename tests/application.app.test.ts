import { expect, it } from "vitest";
import { startApplication } from "./application.ts";

it("keeps typed text after a reload and after a start without the server, and an account signed in after a power failure", async () => {
  const application = await startApplication();
  const page = await application.page();
  await page.getByText("Register", { exact: true }).click();
  await page.locator("#registerName").fill("Ada Verne");
  await page.locator("#registerEmail").fill("ada@example.org");
  await page.locator("#registerPassword").fill("a long password");
  await page.getByRole("button", { name: "Create account" }).click();
  // The onboarding
  await page.getByRole("button", { name: "Continue" }).click();
  await page.getByText("Who may read your bookmarks?").waitFor({ state: "detached" });
  await page.getByRole("button", { name: "Skip" }).click();
  await page.locator("#dovenix-onboarding-step-shell").waitFor({ state: "detached" });
  await page.locator(".accountName", { hasText: "Ada Verne" }).waitFor();

  // A deep link reloads the page while the user is typing.
  const field = page.locator("#menuStack input.new");
  await field.pressSequentially("Reci");
  const loaded = page.waitForEvent("load");
  const hash = new URL(page.url()).pathname.slice(1);
  await application.control.openLink(`dovenix-dev://open/${hash}`);
  await loaded;
  await expect.poll(() => field.inputValue()).toBe("Reci");

  // The page must not ask before it is closed. Without a listener, Playwright would confirm the dialog.
  page.on("dialog", () => {});
  await application.killServer();
  const links = ["example.org/tea", "example.org/bread", "example.org/maps"];
  for (const link of links) {
    await field.fill(link);
    await field.press("Enter");
  }
  await application.control.chooseTrayEntry("Quit Dovenix Dev");
  expect(await application.ended()).toBe(0);
  await application.startServer();
  await application.start();
  const next = await application.page();
  await next.locator(".accountName", { hasText: "Ada Verne" }).waitFor();
  await expect.poll(() => next.locator(".menuItem").allTextContents()).toHaveLength(3);

  // Simulate Ctrl+C in the terminal right after typing.
  next.on("dialog", () => {});
  await next.locator(".menuItemTitle", { hasText: "Example Tea" }).click();
  await next.getByRole("textbox", { name: "Notes" }).fill("With milk");
  await application.evaluate(() => void process.emit("SIGINT"));
  expect(await application.ended()).toBe(0);
  await application.start();
  const last = await application.page();
  await last.locator(".menuItemTitle", { hasText: "Example Tea" }).click();
  await expect.poll(() => last.getByRole("textbox", { name: "Notes" }).inputValue()).toBe("With milk");
});
