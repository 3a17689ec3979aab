/**
 * Shows a page's texts in the interface language. This module chooses between the languages stored for the account, the
 * device and the site, loads the table of texts, and translates markup, again in place if the language changes.
 * `translation-marker.ts` defines the format of markers.
 */
import {
  DEFAULT_LANGUAGE,
  LANGUAGE_STORAGE_KEY,
  LANGUAGES,
  type LanguageCode,
  type LanguageRecord,
  markersIn,
  markerText,
  mayContainMarker,
  normalizeLanguageCode,
  normalizeLanguageModified,
  normalizeLanguageRecord,
  soleMarker,
  type TranslationMarker,
  type TranslationTable,
  translateMarkers,
} from "../../../shared/language/index.ts";
import type { Translated } from "../q/index.ts";
import { translationTables } from "./translation-tables.ts";

/** The cookie with the site's language has the same name as the entry in the device's storage. */
const LANGUAGE_COOKIE = LANGUAGE_STORAGE_KEY;
const TIME_COOKIE = "dovenix_lang_modified";

/** The time stored for a language that the user hasn't chosen. Any real choice is newer. */
const NOT_CHOSEN = 1;

const LANG_PREFIX = "data-lang-";
const LANG_ID = "data-lang-id";
const LANG_TEXT = "data-lang-text";
const LANG_ATTRS = "data-lang-attrs";

/** Text that the user is editing isn't translated, even if it looks like a marker. */
const WRITTEN = '[contenteditable]:not([contenteditable="false" i]), textarea';
const NOT_OURS = `[translate="no" i], ${WRITTEN}`;
const BUTTONS = '[type="submit" i], [type="button" i], [type="reset" i]';

/** Translations in these elements get no wrapper: the text is a single unit, or the element can't contain others. */
const BARE_PARENTS = new Set(["H1", "H2", "H3", "H4", "H5", "H6", "P", "TITLE", "OPTION", "TEXTAREA"]);

/** The part of the account's settings that contains its language */
export interface LanguageSettings {
  config?: Record<string, unknown>;
  _modified?: Record<string, Record<string, unknown>>;
}

/** The result of choosing between the stored languages */
export interface LanguageChoice {
  source: "settings" | "local" | "site" | "default";
  record: LanguageRecord;
  settingsRecord?: LanguageRecord;
  localRecord?: LanguageRecord;
  siteRecord?: LanguageRecord;
  /** Whether to save the chosen language in the account's settings, because the user has chosen it */
  shouldPersistSettings: boolean;
}

export interface SetLanguageOptions {
  /** Store the choice on the device; true by default. */
  writeLocal?: boolean;
  /** Store the choice in the site's cookies; true by default. */
  writeCookie?: boolean;
  /** Translate what the page already shows. */
  applyDom?: boolean;
  /** Where `applyDom` translates; by default, the whole document */
  root?: ParentNode;
}

interface MarkedAttribute {
  name: string;
  /** The value before translation */
  value: string;
}

const NO_TABLE: TranslationTable = {};
const inPage = typeof document !== "undefined";

const tables = new Map<LanguageCode, TranslationTable>([[DEFAULT_LANGUAGE, NO_TABLE]]);
const pendingTables = new Map<LanguageCode, Promise<void>>();
let latestChange: Promise<LanguageRecord> | undefined;
let table = NO_TABLE;
let language = startingLanguageRecord().language;

// ---------- Texts ----------

/** The text of a marker in the current language. All other values are returned unchanged. */
export function lang<Value>(text: Value): Translated<Value> {
  const marker = soleMarker(String(text));
  return (marker ? markerText(marker, table) : text) as Translated<Value>;
}

/** Translates the markers in our own markup, and marks the results, so that the language can be changed later. */
export function translateHtml<Text extends string>(html: Text): Translated<Text> {
  if (!inPage) return translateMarkers(html, table) as Translated<Text>;
  const template = document.createElement("template");
  template.innerHTML = html;
  markTextNodes(template.content, inOwnMarkup);
  markAttributes(template.content, inOwnMarkup);
  return template.innerHTML as Translated<Text>;
}

/** The code of the language in which the page shows its texts */
export function currentLanguage(): LanguageCode {
  return language;
}

export function defaultLanguage(): LanguageCode {
  return DEFAULT_LANGUAGE;
}

export function supportedLanguages(): LanguageCode[] {
  return [...LANGUAGES];
}

// ---------- Choices ----------

/** Runs one access to the browser's storage. Returns undefined if that is forbidden or fails. */
function storage<Result>(access: () => Result): Result | undefined {
  try {
    return access();
  } catch (error) {
    console.warn("The language choice could not be read or stored.", error);
    return undefined;
  }
}

function readLocalRecord(): LanguageRecord | undefined {
  const stored = storage(() => globalThis.localStorage?.getItem(LANGUAGE_STORAGE_KEY));
  if (!stored) return undefined;
  const record = normalizeLanguageRecord(storage(() => JSON.parse(stored)));
  if (!record) storage(() => localStorage.removeItem(LANGUAGE_STORAGE_KEY));
  return record;
}

function readCookie(name: string): string {
  const pair = document.cookie.split("; ").find((cookie) => cookie.startsWith(`${name}=`));
  return decodeURIComponent(pair?.slice(name.length + 1) ?? "");
}

function writeCookie(name: string, value: string | number): void {
  storage(() => {
    // biome-ignore lint/suspicious/noDocumentCookie: the choice must be stored before an immediate reload.
    document.cookie = `${name}=${encodeURIComponent(value)}; path=/; max-age=31536000; samesite=lax`;
  });
}

function readSiteRecord(): LanguageRecord | undefined {
  if (!inPage) return undefined;
  const code = normalizeLanguageCode(storage(() => readCookie(LANGUAGE_COOKIE)));
  if (!code) return undefined;
  const time = storage(() => readCookie(TIME_COOKIE));
  // NOT_CHOSEN must not be treated as seconds: an unchosen language would become newer with every start.
  const modified = time === String(NOT_CHOSEN) ? NOT_CHOSEN : normalizeLanguageModified(time);
  return { language: code, modified: modified || NOT_CHOSEN };
}

function browserRecord(): LanguageRecord {
  const preferred = globalThis.navigator?.languages?.[0] ?? globalThis.navigator?.language;
  return { language: normalizeLanguageCode(preferred) || DEFAULT_LANGUAGE, modified: NOT_CHOSEN };
}

/** The initial language of a page: the newer choice of device and site, otherwise the browser's language */
export function startingLanguageRecord(): LanguageRecord {
  const local = readLocalRecord();
  const site = readSiteRecord();
  if (local && site) return site.modified > local.modified ? site : local;
  return local ?? site ?? browserRecord();
}

/** Chooses between the languages of the account, the device and the site. The newest one wins. */
export function chooseLanguageRecord(settings?: LanguageSettings | null): LanguageChoice {
  const settingsRecord = normalizeLanguageRecord({
    language: settings?.config?.["language"],
    modified: settings?._modified?.["config"]?.["language"],
  });
  const localRecord = readLocalRecord();
  const siteRecord = readSiteRecord();
  const candidates = [
    { source: "settings" as const, record: settingsRecord },
    { source: "local" as const, record: localRecord },
    { source: "site" as const, record: siteRecord },
  ].filter((candidate): candidate is typeof candidate & { record: LanguageRecord } => candidate.record !== undefined);
  // The sort is stable, so if times are equal, the account's language wins.
  const winner = candidates.sort((a, b) => b.record.modified - a.record.modified)[0];
  const isChosen = winner !== undefined && winner.record.modified !== NOT_CHOSEN;
  return {
    ...(winner ?? { source: "default", record: browserRecord() }),
    settingsRecord,
    localRecord,
    siteRecord,
    shouldPersistSettings: isChosen && winner.record.language !== settingsRecord?.language,
  };
}

// ---------- Changes ----------

/**
 * Sets the language and stores the choice. If there is a later call in the meantime, resolves with the result of that
 * one. Rejects if the texts can't be loaded; the page then continues in English.
 */
export function setLanguage(record: unknown, options: SetLanguageOptions = {}): Promise<LanguageRecord> {
  const chosen = normalizeLanguageRecord(record) ?? { language: DEFAULT_LANGUAGE, modified: NOT_CHOSEN };
  // Stored before the texts arrive, so that the choice isn't lost if loading fails
  if (options.writeLocal ?? true) storage(() => localStorage.setItem(LANGUAGE_STORAGE_KEY, JSON.stringify(chosen)));
  if (inPage && (options.writeCookie ?? true)) {
    writeCookie(LANGUAGE_COOKIE, chosen.language);
    writeCookie(TIME_COOKIE, chosen.modified);
  }
  const change: Promise<LanguageRecord> = loadTranslationSet(chosen.language).then(
    async () => {
      const result = latestChange === change ? chosen : await languageReady();
      if (options.applyDom) applyLanguageToDom(options.root);
      return result;
    },
    (error: unknown) => {
      if (latestChange === change) latestChange = undefined;
      throw error;
    },
  );
  latestChange = change;
  return change;
}

/** Sets the language, and loads its texts if necessary. Until they arrive, texts are in English. */
export async function loadTranslationSet(wanted: unknown): Promise<LanguageCode> {
  const code = normalizeLanguageCode(wanted) || DEFAULT_LANGUAGE;
  language = code;
  useTable(tables.get(code));
  if (code === "en" || tables.has(code)) return code;

  const pending = pendingTables.get(code) ?? fetchTable(code);
  pendingTables.set(code, pending);
  try {
    await pending;
  } catch (error) {
    if (language === code && error instanceof Object) Object.assign(error, { dovenixEssentialFile: true });
    throw error;
  }
  if (language === code) useTable(tables.get(code));
  return code;
}

async function fetchTable(code: keyof typeof translationTables): Promise<void> {
  try {
    tables.set(code, await translationTables[code]());
  } catch (error) {
    console.error("Could not load translation set.", error);
    throw error;
  } finally {
    // Also removed after a failure, so that the next call tries again
    pendingTables.delete(code);
  }
}

function useTable(texts: TranslationTable | undefined): void {
  table = texts ?? NO_TABLE;
  // Screen readers and hyphenation need the actual language of the texts, which is English while there is no table.
  if (inPage) document.documentElement.lang = texts ? language : DEFAULT_LANGUAGE;
}

/**
 * Resolves when the latest change of the language is complete; wait for this before showing texts. If a language can't
 * be loaded, the page continues in English, and the next call tries again.
 */
export async function languageReady(): Promise<LanguageRecord> {
  const started = latestChange ? undefined : setLanguage(startingLanguageRecord());
  let change = latestChange!;
  for (;;) {
    const [outcome] = await Promise.allSettled([change]);
    if (latestChange && latestChange !== change) {
      change = latestChange;
      continue;
    }
    if (outcome.status === "fulfilled") return outcome.value;
    // Other changes have a caller that handles the failure, but nothing awaits the one started here.
    if (change === started) reportError(outcome.reason);
    return { language: DEFAULT_LANGUAGE, modified: NOT_CHOSEN };
  }
}

// ---------- Markup ----------

/** Whether the text of an element, or one of its attributes, belongs to us and may be translated */
type IsOurs = (element: Element, attribute?: string) => boolean;

const inOwnMarkup: IsOurs = () => true;

const inShownPage: IsOurs = (element, attribute) => {
  if (!attribute) return !element.closest(NOT_OURS);
  // The value of a field belongs to the user, but its placeholder doesn't.
  const isField = element.matches(`input, select, ${WRITTEN}`);
  if (isField && attribute === "value" && !element.matches(BUTTONS)) return false;
  return !(isField ? element.parentElement : element)?.closest(NOT_OURS);
};

/** Translates the markers below a root, and texts translated earlier. */
function applyLanguageToDom(root: ParentNode = document): void {
  markTextNodes(root, inShownPage);
  markAttributes(root, inShownPage);
  for (const element of root.querySelectorAll(`[${LANG_ID}]`)) {
    if (!inShownPage(element)) continue;
    const id = element.getAttribute(LANG_ID) ?? "";
    const text = markerText({ id, text: element.getAttribute(LANG_TEXT) ?? "" }, table);
    if (element.textContent !== text) element.textContent = text;
  }
  for (const element of root.querySelectorAll(`[${LANG_ATTRS}]`)) {
    // Pasted from a page of this application
    if (element.parentElement?.closest(WRITTEN)) continue;
    for (const { name, value } of readMarkedAttributes(element)) {
      if (name) element.setAttribute(name, translateMarkers(value ?? "", table));
    }
  }
}

function markTextNodes(root: ParentNode, isOurs: IsOurs): void {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const found: { node: Text; markers: TranslationMarker[] }[] = [];
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const text = node as Text;
    if (!mayContainMarker(text.data) || (text.parentElement && !isOurs(text.parentElement))) continue;
    const markers = [...markersIn(text.data)];
    if (markers.length) found.push({ node: text, markers });
  }
  for (const { node, markers } of found) {
    const parent = node.parentElement;
    const sole = soleMarker(node.data);
    if (sole && parent && BARE_PARENTS.has(parent.tagName) && parent.childNodes.length === 1) {
      showMarker(parent, sole);
      continue;
    }
    const parts: (string | Element)[] = [];
    let end = 0;
    for (const marker of markers) {
      parts.push(node.data.slice(end, marker.start), showMarker(document.createElement("span"), marker));
      end = marker.end;
    }
    node.replaceWith(...parts, node.data.slice(end));
  }
}

function showMarker(element: Element, marker: TranslationMarker): Element {
  element.setAttribute(LANG_ID, marker.id);
  element.setAttribute(LANG_TEXT, marker.text);
  element.textContent = markerText(marker, table);
  return element;
}

function markAttributes(root: ParentNode, isOurs: IsOurs): void {
  for (const element of root.querySelectorAll("*")) {
    const marked: MarkedAttribute[] = [];
    // By name, because creating an object for each attribute takes three times as long in a long list.
    for (const name of element.getAttributeNames()) {
      const value = element.getAttribute(name)!;
      if (!mayContainMarker(value) || name.startsWith(LANG_PREFIX) || !isOurs(element, name)) continue;
      if (!markersIn(value).next().done) marked.push({ name, value });
    }
    if (!marked.length) continue;
    for (const { name, value } of marked) element.setAttribute(name, translateMarkers(value, table));
    const earlier = readMarkedAttributes(element).filter((old) => !marked.some(({ name }) => name === old.name));
    element.setAttribute(LANG_ATTRS, JSON.stringify([...earlier, ...marked]));
  }
}

function readMarkedAttributes(element: Element): Partial<MarkedAttribute>[] {
  try {
    return JSON.parse(element.getAttribute(LANG_ATTRS) ?? "[]") as Partial<MarkedAttribute>[];
  } catch (error) {
    console.error("Could not parse language attribute markers.", error);
    return [];
  }
}
