/** Adds a text document to the sample account in the old format, which is converted when it is first opened. */
import { LINK, ROOT_ID, TEXT_DOCUMENT } from "../../shared/bookmarks/index.ts";
import { insertItem } from "../items/index.ts";
import type { Change } from "../write/index.ts";

const item = (text: string, checked = false) => ({ text, checked });

interface Card {
  bookmarkId: number;
  title: string;
  url: string;
}

function blocks(card: Card | undefined): object[] {
  return [
    { type: "paragraph", text: "Zehn Tage im September, mit dem Zug bis Bodø und der Fähre hinüber auf die Inseln." },
    { type: "heading", text: "Vor der Abfahrt" },
    {
      type: "list",
      style: "checklist",
      items: [item("Nachtzug buchen", true), item("Hütte in Reine anfragen"), item("Regenjacken imprägnieren")],
    },
    { type: "heading", text: "Unterwegs" },
    {
      type: "list",
      style: "numbered",
      items: [
        item("Oslo: eine Nacht, früh zum Bahnhof"),
        item("Trondheim: Mittagspause am Fluss"),
        item("Bodø: Fähre um 18 Uhr"),
      ],
    },
    { type: "subheading", text: "Nachlesen" },
    ...(card ? [{ type: "bookmark", ...card }] : []),
    { type: "quote", text: "Es gibt kein schlechtes Wetter, sagt Jonas. Er war noch nicht dort." },
    { type: "list", style: "bullet", items: [item("Karte 1:50 000"), item("Stirnlampe"), item("Das kleine Fernglas")] },
    { type: "paragraph", text: "" },
  ];
}

/** The account already has bookmarks. */
export function seedDocument(change: Change): void {
  const { account, database } = change;
  const card = database.one<Card>(
    `SELECT stack_id AS bookmarkId, nickname AS title, value AS url FROM stack WHERE account = ? AND is_url = ?
     ORDER BY nickname LIKE '%Lofoten%' DESC LIMIT 1`,
    account.id,
    LINK,
  );
  const texts = { nickname: "Lofoten im Herbst", value: "1", description: "", tags: "", notes: "", icon: "" };
  const { stack_id } = insertItem(change, ROOT_ID, "end", { ...texts, is_url: TEXT_DOCUMENT, ete_index: 0 });
  database.run(
    "INSERT INTO document (stack_id, revision, title_revision, structure_revision, sections, body) VALUES (?, 1, 1, 1, '[]', ?)",
    stack_id,
    JSON.stringify({ version: 1, blocks: blocks(card) }),
  );
}
