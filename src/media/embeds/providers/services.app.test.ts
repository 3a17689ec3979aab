/** Plays videos of a service in the application, with a stand-in for the service. */
import { expect, it, onTestFinished } from "vitest";
import { newDevice, openAccount } from "../../../../tests/open-account.ts";
import { mockServices } from "../../../../tests/providers/index.ts";

/**
 * Each video id has exactly 11 characters, as the YouTube patterns require. The three films are
 * expected to play in this order, with the missing one between the two that work.
 */
const LINKS = {
  "A walk": "https://www.youtube.com/watch?v=walk_012345",
  "A film that is gone": "https://www.youtube.com/watch?v=gone_012345",
  "The sea": "https://www.youtube.com/watch?v=sea_0123456",
  "A plan": "https://www.figma.com/board/Ab1/Plan",
};

it("loads nothing from a service before the user agrees, and continues with the next videos while the user is elsewhere", async () => {
  const { application, hash, name, page } = await openAccount();
  const asked = await mockServices(page, { figma: "rude" });
  // Handlers of requests may still be running when the test ends, so their errors are ignored.
  onTestFinished(() => page.unrouteAll({ behavior: "ignoreErrors" }));
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  for (const [nickname, url] of Object.entries(LINKS)) {
    // The address is encoded twice: ":" becomes "%3A" and then "%253A".
    const value = encodeURIComponent(encodeURIComponent(url));
    await device.post("new", { parent_id: 0, is_url: "true", nickname, value }, hash);
  }
  await page.reload();
  const address = page.url();
  const open = (title: string) => page.locator("#menuStack .menuItemTitle", { hasText: title }).click();
  // The hosts are computed from the growing list on each call, so polling sees requests that
  // arrive later.
  const hosts = () => new Set(asked.map((url) => new URL(url).host));

  await open("A walk");
  await page.getByRole("heading", { name: "Show YouTube here?" }).waitFor();
  expect(asked).toEqual([]);
  await page.getByRole("button", { name: "Enable this widget" }).click();
  const play = page.locator(".linkDetails").getByRole("button", { name: "Play", exact: true });
  await play.first().waitFor();
  // Consent alone only loads preview pictures. The player's frame is requested after "Play".
  await expect.poll(hosts).toEqual(new Set(["i.ytimg.com"]));
  await play.first().click();
  const film = page.frameLocator("iframe[title=YouTube]");
  // The digit after the id must not be 0, so this waits until the film has made progress.
  await film.getByText(/^walk_012345: [1-9]/).waitFor();

  await open("A plan");
  await page.getByRole("button", { name: "Enable this widget" }).click();
  const plan = page.frameLocator("iframe[title=Figma]");
  await expect.poll(() => plan.locator("output").textContent()).toMatch(/top: SecurityError.+camera: \w+Error/);

  // The plan is open now, but the same frame has to reach the third film, past the one that is
  // gone.
  await film.getByText(/^sea_0123456: [1-9]/).waitFor();
  await page.getByText("Film sea_0123456").first().waitFor();
  const films = asked.filter((url) => url.includes("/embed/")).map((url) => new URL(url).pathname);
  expect(films).toEqual(["/embed/walk_012345", "/embed/gone_012345", "/embed/sea_0123456"]);
  // The address was read before any link was opened, so this also fails if a frame has navigated
  // the page.
  expect(page.url()).toBe(address);
});
