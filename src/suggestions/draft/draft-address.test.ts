/*
 * Runs one table of typed addresses through saving, reading and titling, so that each row shows
 * how the three results for the same input relate.
 */
import { expect, it } from "vitest";
import { normalizeDraftUrl, parsableDraftUrl, titleFromUrl } from "./draft-address.ts";

// A host followed by a port, such as "localhost:3000/x", isn't mistaken for a scheme, whereas
// "mailto:" is rejected. "example.x" can be saved, but isn't read because its last label has only
// one letter.
it.each<[typed: string, saved: string, isRead: boolean, title: string]>([
  ["  ", "", false, ""],
  ["example.org/a b", "https://example.org/a%20b", true, "Example"],
  ["my-cool_site.example.org", "https://my-cool_site.example.org/", false, "My cool site"],
  ["http://www.Example.org.", "http://www.example.org./", true, "Example"],
  ["example.org:8080", "https://example.org:8080/", true, "Example"],
  ["http://nas:5000", "http://nas:5000/", false, "Nas"],
  ["localhost:3000/x", "https://localhost:3000/x", false, "Localhost"],
  ["http://LOCALHOST.", "http://localhost./", false, "Localhost"],
  ["ftp://files.example.org", "ftp://files.example.org/", false, "Files"],
  ["192.168.1.20", "https://192.168.1.20/", true, "192"],
  ["http://[::1]/", "http://[::1]/", true, "[::1]"],
  ["-a.example.org", "https://-a.example.org/", false, "A"],
  ["example.x", "https://example.x/", false, "Example"],
  ["bücher.example.vermögensberatung", "https://xn--bcher-kva.example.xn--vermgensberatung-pwb/", true, "Xn bcher kva"],
  ["mailto:anna@example.org", "", false, ""],
  ["chrome://settings", "", false, ""],
  ["https://", "", false, ""],
  ["javascript:alert(1)", "", false, "Code"],
])("%s", (typed, saved, isRead, title) => {
  // The address to read is either identical to the saved one or empty, so a private host still
  // yields an address to save.
  expect([normalizeDraftUrl(typed), parsableDraftUrl(typed)]).toEqual([saved, isRead ? saved : ""]);
  expect(titleFromUrl(typed, "Code")).toBe(title);
});
