/** Shares a folder in the application, and visits it from elsewhere. */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { type BrowserContext, chromium, type Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
import { browserOptions } from "../../../tests/browser.ts";
import { openAccount } from "../../../tests/open-account.ts";

async function openBrowser(): Promise<BrowserContext> {
  const browser = await chromium.launch(browserOptions());
  onTestFinished(() => browser.close());
  return browser.newContext();
}

/** Opens a page of another website, on a different site than the account server. */
async function openForeignPage(markup: string): Promise<Page> {
  const server = createServer((_request, response) => response.setHeader("Content-Type", "text/html").end(markup));
  await new Promise<void>((resolve) => server.listen(0, resolve));
  onTestFinished(() => void server.close());
  const page = await (await openBrowser()).newPage();
  await page.goto(`http://localhost:${(server.address() as AddressInfo).port}/`);
  return page;
}

it("shares a folder from its row, for visitors and for frames on other websites", async () => {
  const { application, page } = await openAccount();
  const input = page.locator("#menuStack input.new");
  for (const name of ["Garden", "Herbs"]) {
    await input.first().fill(name);
    await input.first().press("Enter");
  }
  const folder = page.locator("#menuStack .menuItem", { hasText: "Garden" });
  await folder.click();
  await folder.press("Enter");
  await page.click(".shareList");
  await page.keyboard.type("Our Garden");
  await page.locator(".publishBox.accepted").waitFor();
  await page.click(".sharePublish .switch");
  await page.locator(".sharePublish.on").waitFor();
  await page.fill(".sharePassword > input", "tidewater");
  await page.keyboard.press("Enter");
  await page.locator(".publishBox.secured").waitFor();
  const address = (await page.locator(".shareAddress a").getAttribute("href"))!;
  expect(address).toBe(`${application.serverAddress}/w/our-garden`);
  // Leaving the box ends renaming, and the folder keeps its icon for sharing. A row below the box opens at the first
  // click, however long the button is pressed.
  const other = page.locator("#menuStack .menuItem", { hasText: "Herbs" });
  await other.click({ delay: 250 });
  await expect.poll(() => other.getAttribute("aria-expanded")).toBe("true");
  await expect.poll(() => page.locator(".publishBox, .shareList").count()).toBe(0);
  expect(await page.locator("#menuStack .menuItem.shared").textContent()).toBe("Garden");

  const blog = await openForeignPage(`<iframe src="${address}?widget=1" width="800" height="600"></iframe>`);
  const frame = blog.frameLocator("iframe");
  await frame.locator("input[type=password]").fill("tidewater");
  await frame.locator("input[type=password]").press("Enter");
  await expect.poll(() => frame.locator(".accountUsername").inputValue()).toBe("Garden");
  // Signing in isn't possible in a frame.
  const tab = blog.waitForEvent("popup");
  await frame.locator("#webfeedUser").click();
  expect((await tab).url()).toBe(address);

  // A visitor requests permission to edit, and creates an account on the way.
  const visitor = await (await openBrowser()).newPage();
  await visitor.goto(address);
  await visitor.locator("input[type=password]").fill("tidewater");
  await visitor.keyboard.press("Enter");
  await visitor.locator(".requestAccess").click();
  await visitor.getByText("Register", { exact: true }).click();
  for (const [field, text] of Object.entries({ Name: "Gil", Email: "gil@example.org", Password: "Gil's password" })) {
    await visitor.fill(`#register${field}`, text);
  }
  await visitor.keyboard.press("Enter");
  await visitor.getByText("Access requested").waitFor();
  // The browser doesn't close this tab, because no script has opened it.
  await visitor.getByText("Close tab").click();
  await visitor.locator(".requestAccess").waitFor();

  // One step leads back from the visitor's own account.
  await visitor.click("#webfeedUser");
  await visitor.locator(".requestAccess").waitFor({ state: "detached" });
  await visitor.goBack();
  await visitor.locator(".requestAccess").waitFor();
});
