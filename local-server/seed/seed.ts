/**
 * Fills an account like one that was used for years, for viewing screens and for measuring. The same number always
 * creates the same account. Its sites don't exist, so no requests are sent to them.
 */
import { FOLDER, LINK, ROOT_ID } from "../../shared/bookmarks/index.ts";
import { type Account, createAccount, type Passwords } from "../access/index.ts";
import type { Database } from "../database/index.ts";
import { insertItem } from "../items/index.ts";
import { ICON_PATH, storeOwnSvg } from "../pictures/index.ts";
import { presetSetting } from "../settings/index.ts";
import type { Change } from "../write/index.ts";
import { hashSeedPasswords, seedCollections } from "./seed-collections.ts";
import { seedDocument } from "./seed-documents.ts";

export const SEED_ACCOUNT = { name: "Mira Sommer", email: "mira@example.org", pass: "bookmarks" };

const FOLDER_SIZE = 100;
const YEARS = 8;
const YEAR = 365 * 24 * 60 * 60 * 1000;

interface Topic {
  title: string;
  /** Subfolders */
  parts: string[];
  sites: string[];
  /** The subjects of its pages */
  subjects: string[];
  /** Templates for titles, in which "*" stands for the subject */
  titles: string[];
  description: string;
  tags: string[];
}

const TOPICS: Topic[] = [
  {
    title: "Kochen & Backen",
    parts: ["Schnelle Abendessen", "Kuchen", "Vorräte", "Brot"],
    sites: ["Küchenzettel", "Der Herd", "Salz und Butter"],
    subjects: [
      "Linsensuppe mit Zitrone",
      "Rhabarberkuchen",
      "Kartoffelgratin",
      "Roggenbrot",
      "Ofengemüse",
      "Apfelstrudel",
    ],
    titles: ["* – das Grundrezept", "* in 30 Minuten", "So gelingt *", "*: fünf Fehler und wie man sie vermeidet"],
    description: "Mit Zutatenliste für vier Personen, Varianten für jede Jahreszeit und Hinweisen zum Einfrieren.",
    tags: ["rezept", "vegetarisch", "schnell"],
  },
  {
    title: "Reading list",
    parts: ["Essays", "Long reads", "Interviews"],
    sites: ["The Slow Quarterly", "Margin Notes", "Field & Folio"],
    subjects: [
      "Cities at Night",
      "the Quiet Web",
      "Learning to Draw at Sixty",
      "Islands",
      "Repair",
      "the History of the Index",
    ],
    titles: ["On *", "A Short Defence of *", "What We Get Wrong About *", "Notes on *, Ten Years Later"],
    description: "An essay in four parts on attention, patience and the things that we keep.",
    tags: ["essay", "later", "favourite"],
  },
  {
    title: "Reisen",
    parts: ["Nachtzüge", "Norwegen 2029", "Wandern", "Unterkünfte"],
    sites: ["Gleis Neun", "Hüttenbuch", "Küstenkarte"],
    subjects: ["Lofoten", "Bodensee", "Bregenzerwald", "Triest", "Rügen", "Sächsische Schweiz"],
    titles: ["*: drei Tage ohne Auto", "Mit dem Nachtzug nach *", "* im Herbst – Touren und Karten", "Übernachten: *"],
    description: "Etappen, Höhenmeter und Einkehrmöglichkeiten, dazu eine Karte zum Ausdrucken.",
    tags: ["urlaub", "zug", "wandern"],
  },
  {
    title: "Development",
    parts: ["TypeScript", "Databases", "Accessibility", "Performance"],
    sites: ["Plain Bytes", "Reference Desk", "Commit Log"],
    subjects: ["Write-Ahead Logs", "Focus Management", "Generics", "Event Loops", "Layout Shifts", "Unicode"],
    titles: ["* Explained", "A Practical Guide to *", "* – Reference", "Debugging *: Seven Case Studies"],
    description: "Examples that run in the browser, with measurements and the reasons behind each recommendation.",
    tags: ["reference", "typescript", "work"],
  },
  {
    title: "Wohnung & Garten",
    parts: ["Balkon", "Möbel", "Reparaturen"],
    sites: ["Beet & Diele", "Werkbank", "Grüner Daumen"],
    subjects: [
      "Tomaten im Topf",
      "Dielen schleifen",
      "Kräuterkasten",
      "Regale ohne Dübel",
      "Hochbeet",
      "Fenster abdichten",
    ],
    titles: ["*: Anleitung Schritt für Schritt", "* für Ungeduldige", "Was * wirklich kostet", "*, aber richtig"],
    description: "Materialliste, Werkzeug und Zeitbedarf – mit Fotos von jedem Arbeitsschritt.",
    tags: ["garten", "selbermachen"],
  },
  {
    title: "Design",
    parts: ["Type", "Colour", "Interfaces", "Inspiration"],
    sites: ["Grid & Glyph", "Swatchbook", "Good Forms"],
    subjects: ["Variable Fonts", "Dark Interfaces", "Empty States", "Icons", "Motion", "Museum Posters"],
    titles: ["*: An Illustrated Survey", "Better *", "Forty Examples of *", "Why * Matter More Than You Think"],
    description: "A curated collection with commentary from the people who made it.",
    tags: ["inspiration", "ui", "type"],
  },
];

/** Small, and the same on every machine */
function randomNumbers(): (below: number) => number {
  let state = 4790;
  return (below) => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return Math.floor((state / 0x80000000) * below);
  };
}

function addressOf(site: string, title: string): string {
  const word = (text: string) =>
    text
      .toLowerCase()
      .replace(/ä/g, "ae")
      .replace(/ö/g, "oe")
      .replace(/ü/g, "ue")
      .replace(/ß/g, "ss")
      .replace(/[^a-z0-9]+/g, "-")
      .replace(/^-|-$/g, "");
  return `https://www.${word(site)}.example/${word(title)}`;
}

/** The site's first letter on a colored tile */
function iconOf(site: string, hue: number): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><rect width="64" height="64" rx="14" fill="hsl(${hue} 55% 42%)"/><text x="32" y="45" font-family="system-ui, sans-serif" font-size="36" font-weight="650" text-anchor="middle" fill="#fff">${site[0]}</text></svg>`;
}

function fill(database: Database, account: Account, bookmarks: number, now: number): void {
  const random = randomNumbers();
  const pick = <Item>(items: readonly Item[]) => items[random(items.length)]!;
  const change: Change = { database, account, now, log: () => 0 };
  const texts = { value: "", description: "", tags: "", notes: "", icon: "", ete_index: 0 };
  const addFolder = (parentId: number, nickname: string) =>
    insertItem(change, parentId, "end", { ...texts, is_url: FOLDER, nickname }).stack_id;

  const sites = TOPICS.flatMap((topic) => topic.sites);
  const icons = new Map(
    sites.map((site, index) => {
      const hue = Math.round((index * 360) / sites.length);
      return [site, ICON_PATH + storeOwnSvg(database, iconOf(site, hue))];
    }),
  );

  const folders = TOPICS.flatMap((topic) => {
    const id = addFolder(ROOT_ID, topic.title);
    return [{ topic, id }, ...topic.parts.map((part) => ({ topic, id: addFolder(id, part) }))];
  });
  // Larger accounts also have folders for years.
  for (let next = 0; folders.length < bookmarks / FOLDER_SIZE; next++) {
    const { topic, id } = folders[next]!;
    for (let year = 1; year <= YEARS; year++) folders.push({ topic, id: addFolder(id, `Archiv ${2029 - year}`) });
  }

  for (let index = 0; index < bookmarks; index++) {
    const { topic, id } = folders[index % folders.length]!;
    const site = pick(topic.sites);
    const title = pick(topic.titles).replace("*", pick(topic.subjects));
    insertItem({ ...change, now: now - random(YEARS * YEAR) }, id, "end", {
      is_url: LINK,
      nickname: random(3) ? title : `${title} | ${site}`,
      value: `${addressOf(site, title)}-${index + 1}`,
      description: random(2) ? topic.description : "",
      tags: random(3) ? "" : pick(topic.tags),
      notes: random(20) ? "" : "Noch einmal in Ruhe lesen.",
      icon: icons.get(site)!,
      ete_index: 0,
    });
  }
  seedDocument(change);
  // Prevents reading the web pages of its links.
  database.run("UPDATE stack SET parse_date = ? WHERE account = ?", Math.floor(now / 1000), account.id);
}

/** Creates the account with this many bookmarks, unless it already exists. */
export async function seedAccount(database: Database, passwords: Passwords, bookmarks: number): Promise<void> {
  const { name, email, pass } = SEED_ACCOUNT;
  const exists = () => database.one("SELECT 1 FROM account WHERE email = ?", email) !== undefined;
  if (exists()) return;
  const password = await passwords.hash(pass);
  const collectionPasswords = await hashSeedPasswords(passwords);
  const now = Date.now();
  database.transaction(() => {
    // Another server may have created it in the meantime.
    if (exists()) return;
    const account = createAccount(database, { name, email, password, newsletter: 0 }, now);
    fill(database, account, bookmarks, now);
    // The account isn't new, so the starting choices aren't shown.
    presetSetting(database, account.id, "starting_choices_dismiss", 1, now);
    presetSetting(database, account.id, "firstRunCompleted", 1, now);
    seedCollections(database, account, collectionPasswords);
  });
}
