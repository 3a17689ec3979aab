import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";
import { checkTranslations } from "./translations.ts";

let root: string;

function write(file: string, content: string | Record<string, string>): void {
  const path = join(root, file);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, typeof content === "string" ? content : JSON.stringify(content));
}

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), "dovenix-texts-"));
  write("desktop/main.ts", "");
  write("local-server/main.ts", "");
  for (const code of ["de", "fr", "es"])
    write(`shared/language/translations/${code}/a.json`, { one: "1", two: "{count}" });
  write("src/a.ts", `const pairs = [[1, 2]]; say("[[It's one =one]]"); say('[[{count} \\"of\\" two =two]]');`);
  write("src/a.html", "<p>[[It&#39;s\n  one =one]]</p>");
  write("src/a.test.ts", `"[[Nobody sees this =zzz]]"`);
});

afterEach(() => rmSync(root, { recursive: true }));

it("reports nothing if every text has its translations, whatever its notation in the sources", () => {
  expect(checkTranslations(root)).toEqual([]);
});

it("reports each error", () => {
  write("src/b.ts", '"[[Uno =one]]" "[[Three =three]]" "[[Pause =mc0013]]" "[[Four]]" "[[Five =no-5]]"');
  write("shared/language/translations/de/a.json", { one: "1", two: "{zahl}", three: "3", four: "4" });
  write("shared/language/translations/fr/b.json", { one: "une", three: "3" });
  expect(checkTranslations(root)).toEqual([
    '[[Four]] (src/b.ts) doesn\'t end with " =" and an id of letters and digits.',
    '[[Five =no-5]] (src/b.ts) doesn\'t end with " =" and an id of letters and digits.',
    'The id one is used for "It\'s one" (src/a.html) and for "Uno" (src/b.ts).',
    'The German translation of two has other placeholders than "{count} "of" two" (src/a.ts).',
    "shared/language/translations/de/a.json translates four, but no text has this id.",
    "The French translation of one differs between shared/language/translations/fr/a.json and shared/language/translations/fr/b.json.",
    '"Three" (three, src/b.ts) has no Spanish translation.',
  ]);
});
