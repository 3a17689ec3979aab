/** Copies bookmarks through the system's clipboard without changes, in an encrypted account. */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import { openAccount } from "../../../tests/open-account.ts";

const KEY = "tidewater-lantern";
const MARKUP = `<DL><p><DT><H3 data-dovenix-notes="One&#10;two">Work</H3><DL><p>
<DT><A HREF="https://a.example/?b=1&amp;c=2" data-dovenix-tags="&quot;to read&quot;" data-dovenix-description="&lt;i&gt;">A</A>
<DT><H3>Inner</H3><DL><p><DT><A HREF="javascript:alert('x')">B</A></DL><p></DL><p></DL><p>`;

async function answer(page: Page, title: string, text?: string): Promise<void> {
  const dialog = page.locator(".promptWindowInner", { has: page.locator("h2", { hasText: title }) });
  if (text !== undefined) await dialog.locator("input[type=password]").first().fill(text);
  await dialog.locator(".primary").click();
}

async function encrypt(page: Page, password: string): Promise<void> {
  await page.click("#settings");
  await page.click("#settingsSecurity");
  await page.click("#endToEndSlider");
  await answer(page, "Encrypt your data");
  await answer(page, "Password Verification", password);
  await answer(page, "Privacy Settings");
  await page.fill("#newKey", KEY);
  await page.fill("#newKeyAgain", KEY);
  await answer(page, "Choose your encryption key");
  await answer(page, "Everything is encrypted");
  await page.reload();
}

it("pastes a copied folder unchanged after the focused row", async () => {
  const { name, page } = await openAccount();
  await encrypt(page, `${name}'s password`);
  const input = page.locator("#menuStack input.new");
  const rows = page.locator("#menuStack .menuItem", { hasText: "Work" });
  await input.click();
  await page.evaluate((text) => navigator.clipboard.writeText(text), MARKUP);
  await page.keyboard.press("Control+v");
  const copyRow = async (place: number) => {
    await page.evaluate(() => navigator.clipboard.writeText(""));
    await rows.nth(place).focus();
    await page.keyboard.press("Control+c");
    const copied = () => page.evaluate(() => navigator.clipboard.readText());
    await expect.poll(copied).not.toBe("");
    return copied();
  };
  await rows.first().waitFor();
  // Each level is there before the next one.
  await expect.poll(() => copyRow(0)).toContain(">B</A>");
  const first = await copyRow(0);
  for (const part of ["One&#10;two", "?b=1&amp;c=2", "&quot;to read&quot;", "&lt;i&gt;", "alert(&#39;x&#39;)"]) {
    expect(first).toContain(part);
  }
  await page.keyboard.press("Control+v");
  await rows.nth(1).waitFor();
  await expect.poll(() => copyRow(1)).toBe(first);
  await page.reload();
  await rows.nth(1).waitFor();
  expect([await copyRow(0), await copyRow(1)]).toEqual([first, first]);
}, 120_000);
