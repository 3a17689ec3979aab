/** How a film that somebody saved plays in its link's details, in the application. */
import { expect, it } from "vitest";
import { recordFilm, serveFilms } from "../../../tests/films.ts";
import { newDevice, openAccount } from "../../../tests/open-account.ts";

it("asks before a film loads, plays it, and finds one that comes later", async () => {
  const { application, hash, name, page } = await openAccount();
  const files: Record<string, Buffer> = { "/harbour.webm": await recordFilm(page) };
  const { address, asked } = await serveFilms(files);
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  for (const title of ["harbour", "ferry"]) {
    const value = encodeURIComponent(encodeURIComponent(`${address}/${title}.webm`));
    await device.post("new", { parent_id: 0, is_url: "true", nickname: title, value }, hash);
  }
  await page.reload();

  await page.locator("#menuStack .menuItemTitle", { hasText: "harbour" }).click();
  await page.getByRole("heading", { name: "Show this video here?" }).waitFor();
  expect(asked).toEqual([]);
  await page.getByRole("button", { name: "Enable this widget" }).click();
  const video = page.locator("video[src$='harbour.webm']");
  await video.evaluate((film: HTMLVideoElement) => {
    // At its end the next film would follow.
    film.loop = true;
    return film.play();
  });
  await expect.poll(() => video.evaluate((film: HTMLVideoElement) => film.currentTime)).toBeGreaterThan(0.2);
  await video.evaluate((film: HTMLVideoElement) => film.pause());

  await page.locator("#menuStack .menuItemTitle", { hasText: "ferry" }).click();
  await page.getByText("The player didn’t load.").waitFor();
  files["/ferry.webm"] = files["/harbour.webm"]!;
  await page.getByRole("button", { name: "Try again" }).click();
  const late = page.locator("video[src$='ferry.webm']");
  await expect.poll(() => late.evaluate((film: HTMLVideoElement) => film.readyState)).toBeGreaterThan(0);
});
