/*
 * Builds links with siteLinks and reads their parameters back through URL, which decodes them. A
 * "&" in the shared address therefore has to come back intact instead of starting another
 * parameter.
 */
import { expect, it } from "vitest";
import { siteLinks } from "./service-links.ts";

it("passes each service the parameters it expects", () => {
  const links = siteLinks("https://a.example/?b=1&c", "Tea & cake");
  const query = (key: string) => Object.fromEntries(new URL(links[key]!).searchParams);
  expect(query("reddit")).toEqual({ url: "https://a.example/?b=1&c", title: "Tea & cake" });
  expect(query("youtube")).toEqual({ video_title: "https://a.example/?b=1&c" });
  expect(query("whatsapp")).toEqual({ text: "Tea & cake https://a.example/?b=1&c" });
});

it("shortens titles that are too long for a service, without splitting characters", () => {
  const textFor = (length: number) => {
    // The fixed part has 18 characters, so the address has length - 4. Encoding turns its colon
    // and three slashes into three characters each, adding 8: length + 4.
    const url = `https://a.example/${"a".repeat(length - 22)}`;
    expect(encodeURIComponent(url)).toHaveLength(length + 4);
    return new URL(siteLinks(url, "🍵🍵")["x"]!).searchParams.get("text");
  };
  // Each emoji takes 12 characters in an address.
  expect([textFor(251), textFor(252), textFor(264), textFor(296)]).toEqual(["🍵🍵", "🍵", "", ""]);
});
