import { expect, it } from "vitest";
import { titleFromAddress } from "./title-from-address.ts";

it.each([
  ["https://www.example.org/news/tech-reviews", "Example News Tech Reviews"],
  ["http://blog.tea.example/", "Blog Tea"],
  ["https://a.io/index.html", "A Index"],
  ["ftp://www2.files.example.org/Über/ABC/aBc/page2", "Files Example Über ABC"],
  ["https://th.wikipedia.org/wiki/ขนมปัง", "Wikipedia Wiki ขนมปัง"],
  ["https://example.org/می\u200Cخواهم", "Example می\u200Cخواهم"],
  ["https://192.168.0.1/status", ""],
  ["http://10.0.0.138:8080", ""],
  ["https://localhost:4790/x", ""],
  ["mailto:anna@example.org", ""],
])("%s is called %s", (address, title) => {
  expect(titleFromAddress(address)).toBe(title);
});
