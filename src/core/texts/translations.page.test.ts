import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { translationTables } from "./translation-tables.ts";
import {
  chooseLanguageRecord,
  currentLanguage,
  lang,
  languageReady,
  loadTranslationSet,
  setLanguage,
  startingLanguageRecord,
  translateHtml,
} from "./translations.ts";

vi.mock("./translation-tables.ts", () => ({
  translationTables: { de: vi.fn(), fr: vi.fn(), es: vi.fn() },
}));

const tables = vi.mocked(translationTables);
const GERMAN = { now: "jetzt", back: "Zurück" };
const FRENCH = { now: "maintenant", back: "Retour" };
/** A time that can't be mistaken for seconds */
const NOW = Date.UTC(2026, 0, 1);
const ENGLISH = { language: "en", modified: 1 } as const;

const later = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function keep(local: unknown, site: [language: string, modified: string | number] | []): void {
  localStorage.setItem("dovenix_lang", JSON.stringify(local));
  for (const [index, name] of ["dovenix_lang", "dovenix_lang_modified"].entries()) {
    // biome-ignore lint/suspicious/noDocumentCookie: what the page reads
    document.cookie = `${name}=${encodeURIComponent(site[index] ?? "")}; path=/`;
  }
}

beforeEach(() => {
  keep(undefined, []);
  localStorage.clear();
});

afterEach(async () => {
  await setLanguage(ENGLISH);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

describe("choosing a language", () => {
  it("starts with the newer choice of device and site, otherwise with the browser's language", () => {
    expect(startingLanguageRecord()).toEqual({ language: "en", modified: 1 });
    vi.spyOn(navigator, "languages", "get").mockReturnValue(["fr-CA", "de"]);
    expect(startingLanguageRecord()).toEqual({ language: "fr", modified: 1 });
    keep({ language: "de", modified: NOW }, ["es", NOW + 1]);
    expect(startingLanguageRecord()).toEqual({ language: "es", modified: NOW + 1 });
    keep({ language: "de", modified: NOW }, ["es", NOW]);
    expect(startingLanguageRecord()).toEqual({ language: "de", modified: NOW });
    keep({ language: "pt", modified: NOW }, ["es", "soon"]);
    expect(startingLanguageRecord()).toEqual({ language: "es", modified: 1 });
    expect(localStorage.getItem("dovenix_lang")).toBeNull();
    keep({ language: "de", modified: 1 }, ["es", 1]);
    expect(startingLanguageRecord()).toEqual({ language: "de", modified: 1 });
  });

  it("prefers the newest choice of account, device and site", () => {
    const account = (language: string, modified: unknown) => ({
      config: { language },
      _modified: { config: { language: modified } },
    });
    expect(chooseLanguageRecord()).toMatchObject({ source: "default", record: ENGLISH, shouldPersistSettings: false });
    keep({ language: "fr", modified: NOW + 1 }, ["es", NOW]);
    const cases: [settings: object | null, source: string, language: string, persist: boolean][] = [
      [account("de", NOW), "local", "fr", true],
      [account("fr", NOW), "local", "fr", false],
      [account("de", NOW + 1), "settings", "de", false],
      [null, "local", "fr", true],
    ];
    for (const [settings, source, language, persist] of cases) {
      const choice = chooseLanguageRecord(settings);
      expect([choice.source, choice.record.language, choice.shouldPersistSettings]).toEqual([
        source,
        language,
        persist,
      ]);
    }
    // The browser's language is stored on the device at the first start.
    keep({ language: "de", modified: 1 }, ["de", 1]);
    expect(chooseLanguageRecord()).toMatchObject({ record: { language: "de" }, shouldPersistSettings: false });
  });
});

describe("changing the language", () => {
  it("applies the last of two quick choices, even if its texts arrive first", async () => {
    document.body.innerHTML = "<p>[[now =now]]</p>";
    tables.de.mockImplementation(() => later(40).then(() => GERMAN));
    tables.fr.mockImplementation(() => later(10).then(() => FRENCH));
    const french = { language: "fr", modified: NOW + 6 };
    const changes = [
      setLanguage({ language: "de", modified: NOW + 5 }, { applyDom: true }),
      setLanguage(french, { applyDom: true }),
    ];
    expect(await languageReady()).toEqual(french);
    expect(await Promise.all(changes)).toEqual([french, french]);
    expect([currentLanguage(), document.body.textContent, document.documentElement.lang]).toEqual([
      "fr",
      "maintenant",
      "fr",
    ]);
    expect(JSON.parse(localStorage.getItem("dovenix_lang")!)).toEqual(french);
    expect(document.cookie).toContain(`dovenix_lang=fr; dovenix_lang_modified=${french.modified}`);
    await Promise.all([loadTranslationSet("de"), loadTranslationSet("fr")]);
    expect(tables.de).toHaveBeenCalledOnce();
  });

  it("continues in English if a language can't be loaded, reports it, and tries again", async () => {
    const error = new Error("gone");
    const report = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    tables.es.mockRejectedValueOnce(error).mockRejectedValueOnce(error).mockResolvedValue({ now: "ahora" });
    await expect(setLanguage({ language: "es", modified: NOW + 7 })).rejects.toBe(error);
    expect(report).not.toHaveBeenCalled();
    expect(await languageReady()).toEqual(ENGLISH);
    expect(report.mock.calls).toEqual([[error]]);
    expect(log).toHaveBeenCalledWith("Could not load translation set.", error);
    expect(error).toHaveProperty("dovenixEssentialFile", true);
    expect([lang("[[now =now]]"), document.documentElement.lang]).toEqual(["now", "en"]);
    expect(await languageReady()).toEqual({ language: "es", modified: NOW + 7 });
    expect(lang("[[now =now]]")).toBe("ahora");
  });
});

describe("markup", () => {
  const MARKUP = `
    <h1>[[now =now]]</h1>
    <p title="[[now =now]]!">Right [[now =now]], <b>[[back =back]]</b></p>
    <input placeholder="[[back =back]]" translate="no">`;

  it("is translated, and again when the language changes", async () => {
    await loadTranslationSet("de");
    document.body.innerHTML = translateHtml(MARKUP);
    const shown = () => [
      document.querySelector("h1")!.outerHTML,
      document.querySelector("p")!.textContent,
      document.querySelector("p")!.title,
      document.querySelector("input")!.placeholder,
    ];
    const heading = (text: string) => `<h1 data-lang-id="now" data-lang-text="now">${text}</h1>`;
    expect(shown()).toEqual([heading("jetzt"), "Right jetzt, Zurück", "jetzt!", "Zurück"]);
    await setLanguage({ language: "fr", modified: NOW + 8 }, { applyDom: true });
    expect(shown()).toEqual([heading("maintenant"), "Right maintenant, Retour", "maintenant!", "Retour"]);
    await setLanguage(ENGLISH, { applyDom: true });
    expect(shown()).toEqual([heading("now"), "Right now, back", "now!", "back"]);
  });

  it("leaves texts written by users alone", async () => {
    const theirs = `
      <h2 translate="no" title="[[now =now]]">[[now =now]]</h2>
      <div contenteditable="true">[[now =now]]<i data-lang-id="now">mine</i><u title="[[now =now]]"></u></div>
      <input value="[[now =now]]"><textarea>[[now =now]]</textarea>`;
    document.body.innerHTML = `${theirs}<input placeholder="[[now =now]]" translate="no"><em>[[now =now]]</em>`;
    await setLanguage({ language: "de", modified: NOW + 9 }, { applyDom: true });
    expect(document.body.innerHTML.startsWith(theirs)).toBe(true);
    expect(document.querySelector<HTMLInputElement>("[placeholder]")?.placeholder).toBe("jetzt");
    expect(document.querySelector("em")?.textContent).toBe("jetzt");
  });
});
