/*
 * Checks that media files and streams are recognized by the ending of their path, whatever its
 * case, and not by text in the query. It also guards the time that matching takes on a very long
 * address.
 */
import { expect, it } from "vitest";
import { detectEmbed } from "./registry.ts";

it.each([
  ["https://films.example.org/a/harbour.mp4", "directVideo"],
  ["http://films.example.org/harbour.WEBM?t=5#x", "directVideo"],
  ["https://films.example.org/telephone.mov", "directVideo"],
  ["https://films.example.org/live.m3u8?token=a.b", "hlsVideo"],
  ["https://films.example.org/Live.MPD#t=20", "dashVideo"],
  ["https://films.example.org/harbour.mp4/about", null],
  ["https://films.example.org/?file=harbour.mp4", null],
  ["https://films.example.org/song.mp3", null],
  ["https://films.example.org/two words.mp4", null],
  ["ftp://films.example.org/harbour.mp4", null],
  ["javascript:alert(1)//a.mp4", null],
  ["", null],
  [undefined, null],
])("finds the provider for %s", (address, provider) => {
  const match = detectEmbed(address);
  expect(match?.provider ?? null).toBe(provider);
  // For these providers, the id is the whole address, including query and fragment.
  if (match) expect(match.id).toBe(address);
});

it("doesn't take long to match an address that repeats its beginning", () => {
  // The address has about 1,080,000 characters. Quadratic matching would exceed the limit of five
  // seconds.
  const address = `https://${"youtube.com/watch?".repeat(60_000)}`;
  expect(detectEmbed(address)).toBeNull();
  expect(detectEmbed(`${address}list=1&v=a-b_c4567x1`)?.id).toBe("a-b_c4567x1");
}, 5000);
