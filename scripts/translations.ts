/**
 * `node scripts/run.mjs translations`, and a part of `npm test`: whether every text of the sources has its German,
 * French and Spanish one, with the same placeholders, and whether each id stands for one text.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { type LanguageCode, markersIn } from "../shared/language/index.ts";

const SOURCES = ["shared", "src", "desktop", "local-server"];
/** Texts that several programs or subsystems share; the others lie in `texts/` of their subsystem. */
const TABLES = "shared/language/translations";
const LANGUAGES = { de: "German", fr: "French", es: "Spanish" } satisfies Record<Exclude<LanguageCode, "en">, string>;

/** Texts of the main process that show in English everywhere: the detached player's, and two codes for support. */
const MAY_STAY_ENGLISH = new Set(["odpl01", "odpl02", "mc0003", "mc0013", "u4p0cf", "u4p0er"]);

interface SourceText {
  text: string;
  /** The file where it was found first. */
  file: string;
}

/** The files in and below a folder of the project, named from the project's folder. */
function filesBelow(root: string, folder: string, isWanted: (name: string) => boolean): string[] {
  return readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && isWanted(entry.name))
    .map((entry) => relative(root, join(entry.parentPath, entry.name)))
    .sort();
}

/** The text as a page shows it: quotes and line breaks are written differently in markup and in scripts. */
function plainText(written: string): string {
  return written
    .replace(/\\n/g, " ")
    .replace(/\\(.)/g, "$1")
    .replace(/&(?:#39|apos);/g, "'")
    .replace(/&quot;/g, '"')
    .replace(/&lt;/g, "<")
    .replace(/&gt;/g, ">")
    .replace(/&amp;/g, "&")
    .replace(/\s+/g, " ");
}

function placeholders(text: string): string {
  return [...new Set(text.match(/\{\w+\}|\$\d/g))].sort().join(" ");
}

/** One sentence for each fault in the texts of the application. */
export function checkTranslations(root = "."): string[] {
  const read = (file: string) => readFileSync(join(root, file), "utf8");
  const faults: string[] = [];
  const texts = new Map<string, SourceText>();
  const sources = SOURCES.flatMap((folder) =>
    filesBelow(root, folder, (name) => /\.(?:ts|html)$/.test(name) && !name.endsWith(".test.ts")),
  );
  for (const file of sources) {
    for (const marker of markersIn(read(file))) {
      // Code has double brackets too; a text of ours never has.
      const text = plainText(marker.text.split("[[").at(-1)!);
      const known = texts.get(marker.id);
      if (!known) texts.set(marker.id, { text, file });
      else if (known.text !== text) {
        faults.push(`The id ${marker.id} stands for "${known.text}" (${known.file}) and for "${text}" (${file}).`);
      }
    }
  }

  for (const [code, language] of Object.entries(LANGUAGES)) {
    const translations = new Map<string, SourceText>();
    const files = [
      ...filesBelow(root, join(TABLES, code), (name) => name.endsWith(".json")),
      ...filesBelow(root, "src", (name) => name === `${code}.json`),
    ];
    for (const file of files) {
      for (const [id, text] of Object.entries(JSON.parse(read(file)) as Record<string, string>)) {
        const known = translations.get(id);
        if (known && known.text !== text) {
          faults.push(`The ${language} text of ${id} differs between ${known.file} and ${file}.`);
        }
        translations.set(id, { text, file });
      }
    }
    for (const [id, { text, file }] of texts) {
      const translation = translations.get(id);
      if (!translation?.text) {
        if (!MAY_STAY_ENGLISH.has(id)) faults.push(`"${text}" (${id}, ${file}) has no ${language} text.`);
      } else if (placeholders(translation.text) !== placeholders(text)) {
        faults.push(`The ${language} text of ${id} has other placeholders than "${text}" (${file}).`);
      }
    }
    for (const [id, { file }] of translations) {
      if (!texts.has(id)) faults.push(`No text has the id ${id}, which ${file} translates.`);
    }
  }
  return faults;
}

export async function main(): Promise<void> {
  const faults = checkTranslations();
  if (faults.length) throw new Error(faults.join("\n"));
  console.log("Every text has its translations.");
}
