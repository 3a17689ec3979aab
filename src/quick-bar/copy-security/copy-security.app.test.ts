/** Copies items from a public collection in the application, into an encrypted account. */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import type { LoadAnswer } from "../../../shared/protocol/opening.ts";
import { newDevice, openAccount } from "../../../tests/open-account.ts";

const KEY = "tidewater-lantern";
/**
 * Matches the names ("Heirloom One") and the host of the addresses, tomato.example, whose letters
 * stay the same even when an address is percent-encoded.
 */
const PLAIN = /Heirloom|tomato/i;
/** A red picture of one pixel */
const ICON = "R0lGODdhAQABAPAAAP8AAAAAACwAAAAAAQABAAACAkQBADs=";

/** Publishes a folder with three links as another user. */
async function publishGarden(application: Parameters<typeof newDevice>[0]): Promise<void> {
  const device = newDevice(application);
  const hash = await device.register("gardener");
  const folder = await device.post("new", { parent_id: 0, is_url: "false", nickname: "Garden", value: "" }, hash);
  const { stack_id } = folder as { stack_id: number };
  for (const name of ["One", "Two", "Three"]) {
    const value = encodeURIComponent(encodeURIComponent(`https://tomato.example/${name}`));
    const link = { parent_id: stack_id, is_url: "true", nickname: `Heirloom ${name}`, value } as const;
    await device.post("new", { ...link, faviconBase64: ICON, faviconFormat: "gif" }, hash);
  }
  const share = { stack_id, path: "green-garden", web_feed_name: "Garden", password: "", publish: "true" } as const;
  await device.post("checkShareURL", share, hash);
  await device.post("webfeed_enabled", { stack_id, enabled: "true" }, hash);
}

/**
 * The heading selects the dialog, so a step waits for its own dialog even while the previous one
 * is still closing. Leave out `text` for dialogs without a password field.
 */
async function answer(page: Page, title: string, text?: string): Promise<void> {
  const dialog = page.locator(".promptWindowInner", { has: page.locator("h2", { hasText: title }) });
  if (text !== undefined) await dialog.locator("input[type=password]").first().fill(text);
  await dialog.locator(".primary").click();
}

it("leaves no plain text of copies from a public collection on the server", async () => {
  const { application, hash, name, page } = await openAccount();
  await publishGarden(application);
  await page.click("#settings");
  await page.click("#settingsSecurity");
  await page.click("#endToEndSlider");
  await answer(page, "Encrypt your data");
  await answer(page, "Password Verification", `${name}'s password`);
  await answer(page, "Privacy Settings");
  await page.fill("#newKey", KEY);
  await page.fill("#newKeyAgain", KEY);
  await answer(page, "Choose your encryption key");
  await answer(page, "Everything is encrypted");
  await page.reload();

  const input = page.locator("#menuStack input.new").first();
  await input.fill(`${application.serverAddress}/w/green-garden`);
  await input.press("Enter");
  await page.keyboard.press("Escape");
  await page.locator("#menuStack .menuItem").first().click();
  const others = page.locator("#menuStack .menuItem", { hasText: "Heirloom" });
  // The locator is evaluated anew at each use. Waiting for the third link ensures that all three
  // exist before the clicks.
  await others.nth(2).waitFor();
  for (const place of [0, 1, 2]) await others.nth(place).click({ modifiers: ["Alt"] });
  await page.click(".multiSelectCopy");
  const own = (await page.locator("#menuStack .menuItem").first().boundingBox())!;
  await page.mouse.move(own.x + 60, own.y + own.height - 4);
  await page.mouse.move(own.x + 62, own.y + own.height - 3);
  // With the page's own session token, the second device can read what the server has stored for
  // this account, without the page's decryption.
  const token = await page.evaluate(() => window.dovenixDesktop?.getProtectedValue("dovenix_native_session"));
  const device = Object.assign(newDevice(application), { token });
  // This must come before the click that drops the copies: `sync` marks the state without them, so
  // the later "sync" request returns everything that was logged since.
  const { sync } = (await device.post("load", {}, hash)) as LoadAnswer;
  await page.mouse.click(own.x + 62, own.y + own.height - 3);
  const strip = page.locator(".multiSelectTransferText");
  // Three copies with an icon each make six units of work. The final message is accepted too,
  // because the run may end between two polls.
  await expect.poll(() => strip.textContent()).toMatch(/^(Encrypting copies \d\/6|The copies are encrypted\.)$/);
  // The bar stays until they are encrypted.
  await page.click(".multiSelectUnselect");
  await page.locator("#multiSelectWidget").waitFor({ state: "detached" });

  const items = JSON.stringify(await device.post("load", {}, hash));
  const log = JSON.stringify(await device.post("sync", { sync }, hash));
  // The three copies alone wouldn't be enough: at least four encrypted items are needed, so the
  // account's own ones count too.
  expect(items.match(/"ete_index":1/g)!.length).toBeGreaterThan(3);
  // Shows that the log contains the additions. Without them, finding no plain text in it would
  // prove nothing.
  expect(log).toContain('"add"');
  expect([PLAIN.exec(items), PLAIN.exec(log)]).toEqual([null, null]);
  // The server has no readable name at this point, so the name can only appear if the stored
  // ciphertext can be decrypted after a fresh start.
  await page.reload();
  await page.locator("#menuStack .menuItem", { hasText: "Heirloom Three" }).waitFor();
});
