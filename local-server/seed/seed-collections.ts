/** Publishes folders of the sample account: with a password, as a kiosk, and with a background picture. */
import { type AccountSettings, AVATAR_PATH, COLLECTION_PATH } from "../../shared/protocol/index.ts";
import type { Account, Passwords } from "../access/index.ts";
import type { Database } from "../database/index.ts";
import { storeOwnSvg } from "../pictures/index.ts";

const SEED_COLLECTIONS = {
  reading: { folder: "Reading list", password: "tidewater" },
  kitchen: { folder: "Kochen & Backen", kioskPassword: "lamplight" },
  travel: { folder: "Reisen" },
} as const;

const LOGO = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><rect width="64" height="64" fill="#2f6f78"/><path d="M18 30h28v4a14 14 0 0 1-28 0z" fill="#f4efe6"/><path d="M26 24c-4-4 3-6 0-10m7 10c-4-4 3-6 0-10m7 10c-4-4 3-6 0-10" fill="none" stroke="#f4efe6" stroke-width="2.5" stroke-linecap="round"/></svg>`;

const LAKE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1600 1000" preserveAspectRatio="xMidYMid slice">
<linearGradient id="s" x2="0" y2="1"><stop stop-color="#28476b"/><stop offset=".55" stop-color="#7c8da6"/><stop offset="1" stop-color="#f6cf9c"/></linearGradient>
<linearGradient id="w" x2="0" y2="1"><stop stop-color="#e9b88f"/><stop offset=".35" stop-color="#8a90a1"/><stop offset="1" stop-color="#1d2f45"/></linearGradient>
<path fill="url(#s)" d="M0 0h1600v660H0z"/><circle cx="1090" cy="600" r="46" fill="#fff0c9"/>
<path fill="#7a7f94" d="m0 480 180 90 170-60 210 80 260-150 190 90 260-90 330 150v80H0z"/>
<path fill="#43536b" d="m0 570 240 50 200-70 300 80 330-60 260 60 270-50v90H0z"/>
<path fill="url(#w)" d="M0 650h1600v350H0z"/></svg>`;

type Settings = Partial<Record<keyof AccountSettings, Record<string, unknown>>>;

interface Published {
  folder: string;
  title: string;
  description: string;
  icon?: string;
  password?: string;
  kiosk_password?: string;
  settings: Settings;
}

function publish(database: Database, account: Account, path: string, { folder, settings, ...texts }: Published): void {
  const { title, description, icon = "", password = "", kiosk_password = "" } = texts;
  const { id } = database.run(
    `INSERT INTO collection (account, folder, path, title, description, icon, password, kiosk_password, created)
     SELECT account, stack_id, ?, ?, ?, ?, ?, ?, ? FROM stack WHERE account = ? AND parent_id = 0 AND nickname = ?`,
    path,
    title,
    description,
    icon,
    password,
    kiosk_password,
    account.created,
    account.id,
    folder,
  );
  for (const [category, values] of Object.entries(settings)) {
    for (const [name, value] of Object.entries(values)) {
      database.run(
        "INSERT INTO collection_setting (collection, category, name, value) VALUES (?, ?, ?, ?)",
        id,
        category,
        name,
        JSON.stringify(value),
      );
    }
  }
}

/** Creates the collections. `hashed` contains the hashes of their passwords. */
export function seedCollections(database: Database, account: Account, hashed: Record<"visit" | "kiosk", string>): void {
  const logo = storeOwnSvg(database, LOGO);
  const lake = AVATAR_PATH + storeOwnSvg(database, LAKE);
  publish(database, account, "reading", {
    folder: SEED_COLLECTIONS.reading.folder,
    title: "Mira’s reading list",
    description: "Essays and interviews for long train rides.",
    password: hashed.visit,
    settings: {},
  });
  publish(database, account, "kitchen", {
    folder: SEED_COLLECTIONS.kitchen.folder,
    title: "Die offene Küche",
    description: "Rezepte zum Nachkochen, vom Regal neben dem Herd.",
    icon: logo,
    kiosk_password: hashed.kiosk,
    settings: {
      kiosk: {
        enabled: 1,
        autoActivate: 1,
        dimEnabled: 1,
        dimAfter: "5",
        attractEnabled: 1,
        attractAfter: "60",
        attractMessage: "Zum Stöbern berühren",
      },
      branding: {
        enabled: 1,
        logo,
        wordmark: "Die offene Küche",
        links: "Kurse, https://www.kuechenzettel.example/kurse\nhttps://www.der-herd.example/",
        position: "bottom-left",
        qrEnabled: 1,
      },
    },
  });
  publish(database, account, "travel", {
    folder: SEED_COLLECTIONS.travel.folder,
    title: "Unterwegs",
    description: "",
    settings: {
      display: {
        "background-image": JSON.stringify({ full: lake, width: 1600, height: 1000 }),
        backgroundBlur: 3,
        backgroundBrightness: 90,
        stackBackgroundEnabled: 1,
        stackBackgroundColor: "#182c3a",
        stackBackgroundOpacity: 80,
        cornerRadius: 20,
      },
    },
  });
}

/** The hashes of the collections' passwords */
export async function hashSeedPasswords(passwords: Passwords): Promise<Record<"visit" | "kiosk", string>> {
  const [visit, kiosk] = await Promise.all([
    passwords.hash(SEED_COLLECTIONS.reading.password),
    passwords.hash(SEED_COLLECTIONS.kitchen.kioskPassword),
  ]);
  return { visit, kiosk };
}

/** One line for each collection with its address and password */
export function describeSeedCollections(): string[] {
  const { kitchen, reading } = SEED_COLLECTIONS;
  return [
    `${COLLECTION_PATH}reading opens with the password "${reading.password}".`,
    `${COLLECTION_PATH}kitchen is a kiosk: press Control+Shift+K and enter "${kitchen.kioskPassword}" to unlock it.`,
    `${COLLECTION_PATH}travel is open to everybody.`,
  ];
}
