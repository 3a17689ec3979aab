/** Encrypts an account in the application, unlocks it, and decrypts it again. */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import { openAccount } from "../../../tests/open-account.ts";

const KEY = "tidewater-lantern";

/** Answers the visible question, filling in its field if there is one. */
async function answer(page: Page, title: string, text?: string): Promise<void> {
  const dialog = page.locator(".promptWindowInner", { has: page.locator("h2", { hasText: title }) });
  if (text !== undefined) await dialog.locator("input[type=password]").first().fill(text);
  await dialog.locator(".primary").click();
}

it("encrypts an account, which then only opens with its key, and decrypts it again", async () => {
  const { hash, name, page } = await openAccount();
  const password = `${name}'s password`;
  const input = page.locator("#menuStack input.new");
  const row = page.locator("#menuStack .menuItemTitle", { hasText: "Recipes" }).first();
  await input.fill("Recipes");
  await input.press("Enter");
  await row.waitFor();
  // The unfinished name of another folder
  await input.fill("Half a wo");
  await page.reload();
  await expect.poll(() => input.inputValue()).toBe("Half a wo");
  // A draft is stored on the device.
  await page.click("#addBookmark");
  const address = page.locator("#add-helper input").first();
  await address.fill("https://sorrel.example/");
  await page.keyboard.press("Escape");
  await address.waitFor({ state: "detached" });
  const onDevice = () => page.evaluate(() => JSON.stringify(localStorage));
  await expect.poll(onDevice).toContain("sorrel");
  const toggle = async () => {
    await page.click("#settings");
    await page.click("#settingsSecurity");
    await page.click("#endToEndSlider");
  };

  await toggle();
  await answer(page, "Encrypt your data");
  await answer(page, "Password Verification", password);
  await answer(page, "Privacy Settings");
  await page.fill("#newKey", KEY);
  await page.fill("#newKeyAgain", KEY);
  await page.uncheck("#savePasscode");
  await answer(page, "Choose your encryption key");
  await answer(page, "Everything is encrypted");
  await expect.poll(onDevice).not.toMatch(/sorrel|Half/);
  // Another window, which doesn't know this yet, stores a text.
  await page.evaluate((key) => {
    const other = document.body.appendChild(document.createElement("iframe"));
    other.contentWindow!.localStorage.setItem(key, JSON.stringify({ text: "fennel", isSealed: false }));
  }, `dovenix_kept_${hash}_other`);
  expect(await onDevice()).toContain("_other");
  await expect.poll(onDevice).not.toContain("fennel");

  await page.reload();
  await page.fill("#passcode", "tidewater");
  await page.click("#endtoEnd .submit");
  await page.locator("#endToEndKeyError:not([hidden])").waitFor();
  expect(await row.count()).toBe(0);
  await page.fill("#passcode", KEY);
  await page.click("#endtoEnd .submit");
  await row.waitFor();
  // The first row has the focus, so that typing filters the list.
  const focused = () => page.evaluate(() => document.activeElement?.textContent.trim());
  await expect.poll(focused).toBe("Recipes");
  await page.click("#addBookmark");
  await expect.poll(() => address.inputValue()).toBe("https://sorrel.example/");
  await page.keyboard.press("Escape");
  await address.waitFor({ state: "detached" });

  await toggle();
  await answer(page, "Decrypt your data");
  await answer(page, "Password Verification", password);
  await answer(page, "Your encryption key", KEY);
  await answer(page, "Everything is decrypted");
  // From now on, others may read it.
  await page.click("#settingClose");
  await row.dblclick();
  await page.click(".shareList");
  await page.locator(".publishBox").waitFor();
  await page.reload();
  await row.waitFor();
  await expect.poll(() => input.first().inputValue()).toBe("Half a wo");
}, 120_000);
