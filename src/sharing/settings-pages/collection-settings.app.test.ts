/** Changes the settings of a public collection on its own page, as its owner. */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import { TestDevice } from "../../../local-server/server/test-device.ts";
import { openAccount } from "../../../tests/open-account.ts";

/** Shares a folder of a new account under this name, and opens its page in the application. */
async function openOwnCollection(name: string): Promise<{ page: Page; address: string }> {
  const { application, page } = await openAccount();
  const input = page.locator("#menuStack input.new");
  for (const text of [name, "https://roses.example"]) {
    await input.last().fill(text);
    await input.last().press("Enter");
    if (text === name) await page.locator("#menuStack .menuItem", { hasText: name }).click();
  }
  await page.locator("#menuStack .menuItem", { hasText: name }).press("Enter");
  await page.click(".shareList");
  await page.keyboard.type(name);
  await page.locator(".publishBox.accepted").waitFor();
  await page.click(".sharePublish .switch");
  await page.locator(".sharePublish.on").waitFor();
  const path = `/w/${name.toLowerCase()}`;
  await page.goto(new URL(path, page.url()).href);
  return { page, address: application.serverAddress + path };
}

async function openPage(page: Page, name: string): Promise<void> {
  await page.click("#settings");
  await page.click(`#settings${name}`);
}

const isChecked = (page: Page, id: string) => page.locator(`#${id} [role=switch]`).getAttribute("aria-checked");

it("opens a restricted collection for a visitor who requested and received access", async () => {
  const { address, page } = await openOwnCollection("Orchard");
  const { origin, pathname } = new URL(address);
  const server = {
    fetch: async (request: Request) => {
      const { headers, method, url } = request;
      return fetch(origin + new URL(url).pathname, { method, headers, body: await request.text() });
    },
  };
  const visitor = new TestDevice(server);
  const name = `visitor${Date.now()}`;
  await visitor.register(name);
  const load = () => visitor.postTo(pathname, "load", {});
  expect(await load()).toHaveProperty("stack");

  await openPage(page, "Collection");
  await page.click("#accessMode .xyselect-place:last-child");
  await expect.poll(load).toHaveProperty("access_restricted", "true");
  await visitor.postTo(pathname, "web_feed_request_access", { role: "read" });
  // The user opens the settings before the collection has loaded.
  let answer = () => {};
  const isPressed = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route(address, async (route) => {
    if (route.request().postData()?.includes("proc=load")) await isPressed;
    await route.continue();
  });
  await page.reload();
  await page.click("#settings");
  answer();
  await page.click("#settingsCollection");
  await page.unrouteAll();
  const line = page.locator(".peopleList li", { hasText: name });
  expect(await line.locator("small").textContent()).toBe("read, waiting");
  await line.getByRole("button", { name: "Approve" }).click();
  await expect.poll(() => line.locator("small").textContent()).toBe("read, approved");
  await page.locator("button:focus", { hasText: "Add User" }).waitFor();
  expect(await load()).toHaveProperty("stack");
});

it("keeps a kiosk locked after a reload, until it is unlocked with the shortcut and the password", async () => {
  const { page } = await openOwnCollection("Museum");
  await openPage(page, "Branding");
  await page.click("#brandingEnabled");
  for (const [label, url] of [
    ["Müller, Sohn & Co", "mueller.example"],
    ["", "https://map.example/@52.5,13.4"],
  ] as const) {
    await page.click(".addLink");
    await page.locator(".linkForm input").first().fill(label);
    await page.locator(".linkForm input").last().fill(url);
    await page.keyboard.press("Enter");
  }
  await page.click("#settingsBack");
  await page.click("#settingsKiosk");
  await page.click("#kioskLockdown");
  await page.fill("#kioskPassword", "lamplight");
  await page.keyboard.press("Tab");
  await page.getByRole("button", { name: "Remove password" }).waitFor();
  const saved = page.waitForResponse((response) => response.request().postData()?.includes("autoActivate") ?? false);
  await page.click("#kioskAutoActivate");
  await page.locator(".promptButtons .primary").click();
  await expect.poll(() => isChecked(page, "kioskAutoActivate")).toBe("true");
  await saved;

  await page.reload();
  await page.locator(".kiosk-activated .collectionHeader").waitFor();
  expect(await page.locator(".brandingLinks a").allTextContents()).toEqual([
    "Müller, Sohn & Co",
    "https://map.example/@52.5,13.4",
  ]);
  expect([await page.locator("#settings").isVisible(), await page.locator("#menuStack input.new").count()]).toEqual([
    false,
    0,
  ]);
  await page.keyboard.press("Control+Shift+K");
  await page.keyboard.type("lamplight");
  await page.keyboard.press("Enter");
  // An administrator wants to change something.
  await page.click("#settingsKiosk");
  await expect.poll(() => page.locator("#menuStack input.new").count()).toBe(1);
  await page.click("#kioskLockdown");
  await page.reload();
  await page.locator("#settings").waitFor();
  expect(await page.locator(".kiosk-activated").count()).toBe(0);
});
