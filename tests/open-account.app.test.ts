/*
 * Opens two accounts in turn, then the application without one, and checks that the running
 * application is shared while lists and typed text are not.
 */
import { expect, it } from "vitest";
import { openAccount, openApplication } from "./open-account.ts";

it("gives each test an account and a window without data from the previous one", async () => {
  const first = await openAccount();
  const field = first.page.locator("#menuStack input.new");
  await field.fill("Tea");
  await field.press("Enter");
  await first.page.locator(".menuItem", { hasText: "Tea" }).waitFor();
  // Not confirmed with Enter, so this text exists only in the field, which has to be empty for the
  // second account.
  await field.fill("half a word");

  const second = await openAccount();
  expect(second.application).toBe(first.application);
  await second.page.locator(".accountName", { hasText: second.name }).waitFor();
  expect(await second.page.locator(".menuItem").count()).toBe(0);
  expect(await second.page.locator("#menuStack input.new").inputValue()).toBe("");

  const { page } = await openApplication();
  await page.getByText("Register", { exact: true }).waitFor();
});
