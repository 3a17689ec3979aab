import { it } from "vitest";
import { startApplication } from "./application.ts";

it("keeps an account signed in over a restart and a power cut of the server", async () => {
  const application = await startApplication();
  const page = await application.page();
  await page.getByText("Register", { exact: true }).click();
  await page.locator("#registerName").fill("Ada Verne");
  await page.locator("#registerEmail").fill("ada@example.org");
  await page.locator("#registerPassword").fill("a long password");
  await page.getByRole("button", { name: "Create account" }).click();
  await page.locator(".accountName", { hasText: "Ada Verne" }).waitFor();

  await application.stop();
  await application.killServer();
  await application.startServer();
  await application.start();
  await (await application.page()).locator(".accountName", { hasText: "Ada Verne" }).waitFor();
});
