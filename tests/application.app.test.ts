import { expect, it } from "vitest";
import { startApplication } from "./application.ts";

it("keeps words over a new load, and an account signed in over a restart and a power cut of the server", async () => {
  const application = await startApplication();
  const page = await application.page();
  await page.getByText("Register", { exact: true }).click();
  await page.locator("#registerName").fill("Ada Verne");
  await page.locator("#registerEmail").fill("ada@example.org");
  await page.locator("#registerPassword").fill("a long password");
  await page.getByRole("button", { name: "Create account" }).click();
  await page.locator(".accountName", { hasText: "Ada Verne" }).waitFor();

  // A link from outside loads the page anew, in the middle of a word.
  const field = page.locator("#menuStack input.new");
  await field.pressSequentially("Reci");
  const loaded = page.waitForEvent("load");
  const hash = new URL(page.url()).pathname.slice(1);
  await application.control.openLink(`dovenix-dev://open/${hash}`);
  await loaded;
  await expect.poll(() => field.inputValue()).toBe("Reci");

  await application.stop();
  await application.killServer();
  await application.startServer();
  await application.start();
  await (await application.page()).locator(".accountName", { hasText: "Ada Verne" }).waitFor();
});
