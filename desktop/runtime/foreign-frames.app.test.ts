/** Pages of other sites in frames of ours: Chromium runs them in processes of their own. */
import { expect, it } from "vitest";
import { openApplication } from "../../tests/open-account.ts";
import { standInForServices } from "../../tests/providers/index.ts";

it("hands the links of foreign frames to the browser, and opens no window for them", async () => {
  const { application, page } = await openApplication();
  await standInForServices(page, { vimeo: "rude" });
  await page.evaluate(() => {
    const frame = document.createElement("iframe");
    frame.src = "https://player.vimeo.com/video/1";
    // Above whatever the page shows
    frame.style.cssText = "position: fixed; inset: 0; z-index: 9999; background: white";
    document.body.append(frame);
  });
  const link = page.frameLocator("iframe[src*='vimeo']").getByRole("link");
  const opened = async () => (await application.control.calls()).filter(({ name }) => name === "shell.openExternal");
  await link.click();
  await expect.poll(opened).toEqual([{ name: "shell.openExternal", args: ["https://example.org/from-a-player"] }]);
  expect(await application.control.windows()).toHaveLength(1);
  await page.locator("iframe[src*='vimeo']").evaluate((frame) => frame.remove());
});
