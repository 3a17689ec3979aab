/** Sample documents for the page next to this file, for tests and for measurements. */
import type { DocumentSection, DocumentValue } from "../../../src/documents/model/index.ts";

/** Contains one section of each type */
export const sampleDocument: DocumentValue = {
  title: "Fragen zur Besichtigung",
  sections: [
    {
      id: "s1",
      type: "paragraph",
      text: "Donnerstag um fünf, dritter Stock links. Die Maklerin hat zwanzig Minuten, also kommen die kurzen Fragen zuerst und der Keller zuletzt.",
    },
    { id: "s2", type: "bookmark", bookmarkId: 41, title: "Altbau mit Erker", url: "https://wohnwinkel.example/erker" },
    { id: "s3", type: "heading", text: "Vor allem anderen" },
    {
      id: "s4",
      type: "list",
      style: "checklist",
      items: [
        { id: "i1", text: "Was kostet das Heizen in einem kalten Winter?", checked: true },
        { id: "i2", text: "Wann wurden die Fenster zuletzt gestrichen?", checked: true },
        { id: "i3", text: "Wer wohnt darüber, und spielt dort jemand Klavier?", checked: false },
      ],
    },
    { id: "s5", type: "quote", text: "Ein Erker ist ein Zimmer, das beschlossen hat, nach draußen zu gehen." },
    { id: "s6", type: "subheading", text: "Wenn sie es ist" },
    {
      id: "s7",
      type: "list",
      style: "numbered",
      items: [
        { id: "i4", text: "Eine Nacht darüber schlafen, nicht zwei.", checked: false },
        { id: "i5", text: "Vor neun die Bank anrufen.", checked: false },
      ],
    },
    {
      id: "s8",
      type: "list",
      style: "bullet",
      items: [{ id: "i6", text: "Der Schlüssel zum Fahrradkeller kostet extra.", checked: false }],
    },
  ],
};

/** Returns a document with this many paragraphs. */
export function longDocument(paragraphs: number): DocumentValue {
  // Trimming drops only the space after the fourth copy: 4 × 42 characters less one makes 167 per
  // paragraph.
  const text = "Some words of a paragraph like any other. ".repeat(4).trim();
  // A count of 0 gives a document with a title and no sections. The editor page never asks for
  // that, because a missing, zero or unreadable "paragraphs" is falsy there and selects the short
  // sample instead.
  const sections = Array.from({ length: paragraphs }, (_, index): DocumentSection => {
    // Ids come from the position, p0 to p1999 for 2000 paragraphs, so they are unique within a
    // document and the same on each call. That keeps repeated measurements comparable. Two long
    // documents share ids, though, so don't mix their sections.
    return { id: `p${index}`, type: "paragraph", text };
  });
  return { title: "A long document", sections };
}
