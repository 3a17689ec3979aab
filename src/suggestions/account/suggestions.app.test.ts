/*
 * Adds a bookmark through the page's own form and waits for a fitting topic among the tag
 * suggestions, then checks that exactly one worker is running, the one for folder recommendations.
 */
import { expect, it } from "vitest";
import { openAccount } from "../../../tests/open-account.ts";

it("knows what a new bookmark is about, with a worker in the application's page", async () => {
  const { page } = await openAccount();
  await page.locator("#addBookmark").click();
  const form = page.locator("#add-helper");
  await form.locator("input").first().fill("https://django.example/tutorial");
  await page.keyboard.press("Enter");
  await form.locator(".linkDetailsTags textarea").click();
  // Polling is needed because the suggestions arrive asynchronously after the click.
  await expect.poll(() => form.locator(".tagSuggestions").innerText()).toContain("Backend Development");
  // Without a worker, the page runs the index itself and takes longer.
  expect(page.workers().map((worker) => worker.url())).toEqual([
    expect.stringContaining("folder-recommendation-worker"),
  ]);
});
