/** Icons and account pictures: checking, storing and serving them */
import { createHash, randomBytes } from "node:crypto";
import {
  type BitmapFormat,
  type BitmapSize,
  bitmapSize,
  ICON_TYPES,
  type IconFormat,
  MAX_BACKGROUND_BYTES,
  MAX_BACKGROUND_PIXELS,
} from "../../shared/protocol/index.ts";
import { Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { renderSvg } from "./drawings.ts";

/** The path under which icons are served. An item's `icon` starts with it. */
export const ICON_PATH = "/images/icons/";

/** In pixels. A decoded picture of this size takes 16 MiB. */
const MAX_SIDE = 2048;

/** Pages shrink pictures before they upload them. Encrypted ones are a third larger. */
const MAX_PICTURE_BYTES = 2 * 1024 * 1024;

const STARTS: readonly (readonly [string, BitmapFormat])[] = [
  ["\x89PNG\r\n\x1a\n", "png"],
  ["\xff\xd8\xff", "jpg"],
  ["GIF87a", "gif"],
  ["GIF89a", "gif"],
  ["\0\0\x01\0", "ico"],
];

/** Limits for a picture, depending on its use */
interface Limits {
  readonly bytes: number;
  fits(size: BitmapSize): boolean;
}
const ICON: Limits = {
  bytes: MAX_PICTURE_BYTES,
  fits: ({ height, width }) => Math.max(width, height) <= MAX_SIDE,
};
/** A page shows only one background, but hundreds of icons. */
const BACKGROUND: Limits = {
  bytes: MAX_BACKGROUND_BYTES,
  fits: ({ height, width }) => width * height <= MAX_BACKGROUND_PIXELS,
};

/**
 * The format of a picture according to its content, whatever its name. Returns undefined if it isn't a picture, or is
 * too large to be shown by pages.
 */
export function pictureFormat(content: Uint8Array, { fits }: Limits = ICON): BitmapFormat | undefined {
  const format = formatOf(content);
  const size = format && bitmapSize(content, format);
  return size && fits(size) ? format : undefined;
}

function formatOf(content: Uint8Array): BitmapFormat | undefined {
  const start = Buffer.from(content.subarray(0, 12)).toString("latin1");
  if (start.startsWith("RIFF") && start.startsWith("WEBP", 8)) return "webp";
  return STARTS.find(([signature]) => start.startsWith(signature))?.[1];
}

/** Converts a picture from the web into what may be stored; undefined if it isn't one. */
export async function asBitmap(content: Buffer): Promise<Buffer | undefined> {
  return pictureFormat(content) ? content : renderSvg(content);
}

function digestOf(content: Uint8Array): string {
  return createHash("sha256").update(content).digest("hex");
}

function store(
  database: Database,
  content: Uint8Array,
  format: IconFormat,
  { bytes, sealed = false }: { bytes: number; sealed?: boolean },
): string {
  if (content.length > bytes) {
    throw new Refusal({ error: "[[This picture is too large. =pic2l8]]", code: "too_large" });
  }
  const digest = digestOf(content);
  database.run(
    "INSERT INTO picture (name, digest, sealed, content) VALUES (?, ?, ?, ?) ON CONFLICT (digest) DO NOTHING",
    `${randomBytes(16).toString("hex")}.${format}`,
    digest,
    sealed ? 1 : 0,
    content,
  );
  return database.one<{ name: string }>("SELECT name FROM picture WHERE digest = ?", digest)!.name;
}

/** Stores a picture and returns its name. Refuses the request if it isn't one. */
export function storePicture(database: Database, content: Uint8Array, limits = ICON): string {
  const format = pictureFormat(content, limits);
  if (!format) throw new Refusal({ error: "[[This picture can’t be used. =pic9h2]]", code: "no_picture" });
  return store(database, content, format, limits);
}

/** Stores an SVG image of our own and returns its name. */
export function storeOwnSvg(database: Database, drawing: string): string {
  return store(database, Buffer.from(drawing), "svg", ICON);
}

/** Stores a background picture. It is kept as long as the account. */
export function storeBackground(
  database: Database,
  account: number,
  content: Uint8Array,
): { name: string; digest: string } {
  const name = storePicture(database, content, BACKGROUND);
  database.run("INSERT INTO background (account, name) VALUES (?, ?) ON CONFLICT DO NOTHING", account, name);
  return { name, digest: digestOf(content) };
}

/** Stores an icon, either a picture or the text of an encrypted one. Returns the value for the item's `icon`. */
export function storeIcon(
  database: Database,
  content: Uint8Array,
  format: string | undefined,
  sealed: boolean,
): string {
  if (!sealed) return ICON_PATH + storePicture(database, content);
  const known = format && Object.hasOwn(ICON_TYPES, format) ? (format as IconFormat) : "png";
  // Without a path, the icon can't be loaded by its address.
  return store(database, content, known, { bytes: MAX_PICTURE_BYTES, sealed: true });
}

/** The name of the picture in an item's `icon`. A leading "!" means that it still has to be encrypted or decrypted. */
export function pictureNameOf(icon: string): string {
  return icon.replace(/^!/, "").replace(ICON_PATH, "");
}

export function hasPicture(database: Database, icon: string): boolean {
  return database.one("SELECT 1 FROM picture WHERE name = ?", pictureNameOf(icon)) !== undefined;
}

/** All columns that contain names of pictures. Add new ones here, or their pictures are deleted as unused. */
const PICTURE_USES = [
  "SELECT icon FROM account",
  "SELECT icon FROM collection",
  "SELECT icon FROM stack",
  "SELECT icon FROM original",
  "SELECT icon FROM site_data",
  "SELECT name AS icon FROM background",
];

/** The names of pictures in the values of these settings */
function namesIn(choices: readonly { value: string }[]): string[] {
  return choices.flatMap(({ value }) => value.match(/[0-9a-f]{32}\.[a-z]+/g) ?? []);
}

/** The names of all pictures that an account uses */
export function picturesOf(database: Database, account: number): string[] {
  const icons = database.all<{ icon: string }>(
    `SELECT icon FROM account WHERE id = ?1 UNION SELECT icon FROM collection WHERE account = ?1
     UNION SELECT icon FROM stack WHERE account = ?1 UNION SELECT icon FROM original WHERE account = ?1
     UNION SELECT site_data.icon FROM site_data JOIN stack USING (stack_id) WHERE account = ?1
     UNION SELECT name FROM background WHERE account = ?1`,
    account,
  );
  const choices = database.all<{ value: string }>(
    `SELECT value FROM setting WHERE account = ?1
     UNION ALL SELECT value FROM collection_setting JOIN collection ON collection.id = collection WHERE account = ?1`,
    account,
  );
  return [...icons.map(({ icon }) => pictureNameOf(icon)), ...namesIn(choices)].filter(Boolean);
}

/** Deletes those of these pictures that are no longer used. */
export function dropUnusedPictures(database: Database, names: readonly string[]): void {
  if (!names.length) return;
  const used = PICTURE_USES.map((icons) => `SELECT replace(ltrim(icon, '!'), '${ICON_PATH}', '') FROM (${icons})`);
  // A background may also be used as an icon. Shorter values can't contain a name.
  const chosen = database.all<{ value: string }>(
    `SELECT value FROM setting WHERE length(value) > 32
     UNION ALL SELECT value FROM collection_setting WHERE length(value) > 32`,
  );
  database.run(
    `DELETE FROM picture WHERE name IN (
       SELECT value FROM json_each(?)
       EXCEPT SELECT * FROM (${used.join(" UNION ALL ")} UNION ALL SELECT value FROM json_each(?))
     )`,
    JSON.stringify(names),
    JSON.stringify(namesIn(chosen)),
  );
}

interface PictureRow {
  sealed: number;
  content: ArrayBuffer;
}

/** The content of an item's `icon`: a picture, or the text of an encrypted one */
export function readIcon(
  database: Database,
  icon: string,
): { text?: string; content: Uint8Array; type: string } | undefined {
  const name = pictureNameOf(icon);
  const row = database.one<PictureRow>("SELECT sealed, content FROM picture WHERE name = ?", name);
  if (!row) return undefined;
  const content = new Uint8Array(row.content);
  const type = ICON_TYPES[name.split(".")[1] as IconFormat];
  return { content, type, ...(row.sealed && { text: Buffer.from(content).toString() }) };
}

/** Serves a picture by its name. */
export function servePicture(database: Database, name: string): Response {
  const picture = readIcon(database, name);
  if (!picture || picture.text !== undefined) return new Response("There is no such picture.", { status: 404 });
  return new Response(new Uint8Array(picture.content), {
    headers: {
      "Content-Type": picture.type,
      "Cache-Control": "private, max-age=31536000, immutable",
      // An SVG image may contain scripts, which would run here if its address was opened.
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'; sandbox",
    },
  });
}
