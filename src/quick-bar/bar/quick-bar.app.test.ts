/** The bar in the whole application: items dropped on it are stored in the account. */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openAccount } from "../../../tests/open-account.ts";

/** The titles on the bar, from top to bottom */
async function openBar(page: Page): Promise<string[]> {
  await page.mouse.move(600, 500);
  await page.mouse.move(20, 500);
  await page.locator("#leftBar.open").waitFor();
  const titles = await page
    .locator("#leftBar .bookmark:not(.pending)")
    .evaluateAll((all) => all.map((element) => element.ariaLabel ?? ""));
  return titles;
}

test("keeps a link and a folder that are dragged onto it, and shows the link's location", {
  timeout: 60_000,
}, async () => {
  const { page } = await openAccount();
  const row = (title: string) => page.locator("#menuStack .menuItem", { hasText: title });
  for (const text of ["Errands", "https://tram.example/"]) {
    await page.locator("#menuStack input.new").first().fill(text);
    await page.keyboard.press("Enter");
  }
  await row("Errands").waitFor();
  await row("Tram").waitFor();
  await page.keyboard.press("Escape");

  for (const title of ["Tram", "Errands"]) {
    const { x, y } = (await row(title).boundingBox())!;
    await page.mouse.move(x + 40, y + 20);
    await page.mouse.down();
    // A shorter press is a click.
    await page.waitForTimeout(60);
    await page.mouse.move(x + 50, y + 30, { steps: 3 });
    await page.mouse.move(30, 90, { steps: 5 });
    await page.locator("#leftBar.open").waitFor();
    await page.mouse.move(30, 92);
    await page.locator("#leftBar .placeholder").waitFor();
    await page.mouse.up();
    await page.locator(`#leftBar .bookmark:not(.pending)[aria-label="${title}"]`).waitFor();
  }

  await page.reload();
  await row("Tram").waitFor();
  await expect.poll(() => openBar(page)).toEqual(["Errands", "Tram"]);
  await page.locator('#leftBar [aria-label="Tram"]').click();
  await expect.poll(() => row("Tram").getAttribute("aria-current")).toBe("true");
});
