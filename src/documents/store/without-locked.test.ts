import { expect, it } from "vitest";
import type { DocumentSection, DocumentValue } from "../model/index.ts";
import type { SectionLocks } from "./open-document.ts";
import { withoutLocked } from "./without-locked.ts";

/** A document of paragraphs, written as "id:text", lists with one item, written as "id*text", and cards */
const of = (...sections: string[]): DocumentValue => ({
  title: "",
  sections: sections.map((section): DocumentSection => {
    const [id, text] = section.split(/[:*]/) as [string, string?];
    if (text === undefined) return { id, type: "bookmark", bookmarkId: 1, title: "", url: "https://example.org" };
    if (section.includes(":")) return { id, type: "paragraph", text };
    return { id, type: "list", style: "bullet", items: [{ id: `item ${id}`, text, checked: false }] };
  }),
});

it.each([
  ["was split", of("a:1 2", "b:3"), of("a:1", "n:2", "b:3 4"), of("a:1 2", "b:3 4")],
  ["the next one was joined to", of("a:1", "b:2", "c:3"), of("a:1 2", "c:3 4"), of("a:1", "b:2", "c:3 4")],
  [
    "was split above a moved card",
    of("a:1 2", "card", "b:3"),
    of("a:1", "n:2", "b:3", "moved"),
    of("a:1 2", "b:3", "moved"),
  ],
  ["an item was joined to", of("a:1", "l*2", "c:3"), of("a:1 2", "c:3 4"), of("a:1", "l*2", "c:3 4")],
  ["is a moved card", of("a", "b:1", "c:2"), of("b:1", "c:2 3", "moved"), of("a", "b:1", "c:2 3")],
  ["is a card that was moved back", of("b:1", "moved", "c:2"), of("a", "b:1", "c:2 3"), of("b:1", "moved", "c:2 3")],
])("saves nothing twice while another user holds the lock of a section that %s", async (_, saved, value, sent) => {
  const locks = { claim: async () => ["a"] } as unknown as SectionLocks;
  expect(await withoutLocked(value, saved, locks)).toEqual(sent);
});
