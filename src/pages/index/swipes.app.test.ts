/** Real touch gestures on the whole page */
import { expect, it } from "vitest";
import { openAccount } from "../../../tests/open-account.ts";

it("stays on the page when a finger swipes beyond the end of the lists", async () => {
  const { page } = await openAccount();
  // A page to go back to
  await page.evaluate(() => history.pushState(null, "", location.href));
  const hasLeft = page.waitForEvent("framenavigated", { timeout: 1500 }).then(
    () => true,
    () => false,
  );
  const input = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    input.send("Input.dispatchTouchEvent", { type, touchPoints });
  await touch("touchStart", { x: 200, y: 400 });
  for (let x = 220; x <= 700; x += 20) await touch("touchMove", { x, y: 400 });
  await touch("touchEnd");
  expect(await hasLeft).toBe(false);
});
