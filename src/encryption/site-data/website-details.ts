/**
 * The content of the web pages behind links, for accounts whose server must not store it. The server reads a page
 * without storing anything, and this page encrypts and saves the data. Used by lists, details and the form for new
 * bookmarks.
 */
import { LINK, type SiteData, type StackRecord, webAddress } from "../../../shared/bookmarks/index.ts";
import { doubleEncodeURIComponent } from "../../../shared/language/index.ts";
import { type EditableField, ICON_TYPES, type IconFormat, type PageDetails } from "../../../shared/protocol/index.ts";
import { optimizeUploadIcon } from "../../core/images/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { canUsePrivateProxy } from "../../server/state/index.ts";
import { encryptValue } from "../keys/end-to-end-crypto.ts";
import { type AccountSnapshot, isCurrent, takeSnapshot } from "./account-snapshot.ts";

/** The server answers within seconds, even if a web page doesn't. In milliseconds */
const TIMEOUT = 30_000;

/** These fields are only used for searching. They are saved without asking the user, if they are still empty. */
const SEARCHED = ["keywords", "wordcloud", "phone", "email", "links"] as const satisfies readonly EditableField[];
type Searched = (typeof SEARCHED)[number];
/** What users can choose to adopt from a web page */
type Chosen = "title" | "icon" | "description";

/** The content of the web page behind a link of an encrypted account. The icon is a data URL. */
export interface PrivateWebsiteDetails extends SiteData, Partial<Record<Searched, string>> {
  _privateProxy: true;
}

interface Binding {
  snapshot: AccountSnapshot;
  /** The address that was read */
  value: string;
  record: StackRecord;
}

/** The state of the account in which an answer was received. Kept separately, so that it is never sent. */
const snapshots = new WeakMap<PageDetails, AccountSnapshot>();
const bindings = new WeakMap<SiteData, Binding>();

/**
 * The content of the web page at an address; null if the answer is invalid or this account doesn't currently allow
 * reading it
 */
export async function fetchWebsiteDetails(address: string): Promise<PageDetails | null> {
  const url = webAddress(address.replace(/^\/\//, "https://"));
  if (!url || url.username || url.password || !canUsePrivateProxy()) return null;
  const snapshot = await takeSnapshot();
  if (!snapshot || !(await isCurrent(snapshot))) return null;
  const post = { url: address, ...(snapshot.key && ({ private: "1" } as const)) };
  const signal = AbortSignal.timeout(TIMEOUT);
  const answer = await callProcedure("proxy_details", post, { ofAccount: true, signal });
  if (!(await isCurrent(snapshot))) return null;
  if (answer.success !== "true" || !("complete" in answer) || answer.complete !== "true") return null;
  if (snapshot.key) snapshots.set(answer, snapshot);
  return answer;
}

/**
 * The content of the web page behind a link of an encrypted account; undefined if the account or the link has changed
 * in the meantime
 */
export async function prepareWebsiteDetails(record: StackRecord): Promise<PrivateWebsiteDetails | undefined> {
  const { stack_id, value, web_data_id = 0 } = record;
  const answer = await fetchWebsiteDetails(value);
  const snapshot = answer && snapshots.get(answer);
  if (!snapshot || record.value !== value) return undefined;
  const { complete: _complete, http_status, success: _success, ...page } = answer;
  const details: PrivateWebsiteDetails = {
    ...page,
    stack_id,
    web_data_id,
    nickname: page.title,
    _privateProxy: true,
    _proxy_quality: {
      http_status,
      has_title: page.title !== "",
      has_description: page.description !== "",
      has_icon: page.icon !== "",
    },
  };
  bindings.set(details, { snapshot, value, record });
  return details;
}

function isEmpty(field: string, value: string | undefined): boolean {
  return !value || (field === "links" && value === "[]");
}

/** Rejects if the account, its key or the link has changed since the web page was read. */
async function requireCurrent(record: StackRecord, details: SiteData): Promise<AccountSnapshot & { key: CryptoKey }> {
  const { record: bound, snapshot, value } = bindings.get(details) ?? {};
  const isSame =
    snapshot?.key !== undefined &&
    bound === record &&
    record.value === value &&
    record.is_url === LINK &&
    Number(record.ete_index) === snapshot.generation;
  if (!isSame || !(await isCurrent(snapshot))) throw new Error("Website details are no longer current.");
  return { ...snapshot, key: snapshot.key! };
}

/**
 * Encrypts the chosen fields of a web page and those for searching, and saves them in its link. Fields are saved
 * separately, so those before a failure stay saved. Rejects if something has changed, for example if the user is
 * editing a text.
 */
export async function saveWebsiteDetails(
  record: StackRecord,
  details: SiteData,
  fields: readonly Chosen[],
): Promise<void> {
  const { generation, key } = await requireCurrent(record, details);
  const { stack_id } = record;
  const ofAccount = { ofAccount: true, appliesEvents: true } as const;
  const common = { stack_id, private_proxy: "1", ete_index: generation } as const;

  for (const name of new Set<Chosen | Searched>([...fields, ...SEARCHED])) {
    const field = name === "title" ? "nickname" : name;
    const found = (details as PrivateWebsiteDetails)[name];
    const before = record[field];
    const isFilled = SEARCHED.some((searched) => searched === name) && !isEmpty(name, before);
    if (isFilled || !found || isEmpty(name, found)) continue;
    const requireUntouched = async () => {
      await requireCurrent(record, details);
      if (record[field] !== before) throw new Error("The link has been edited since its page was read.");
    };

    if (field === "icon") {
      const icon = await sealedIcon(found, key);
      if (!icon) continue;
      await requireUntouched();
      const { file, file_type } = icon;
      const answer = await callProcedure("stack_icon", { ...common, file_type }, { ...ofAccount, file });
      await requireCurrent(record, details);
      record.icon = answer.icon;
      // Data that the server read itself no longer belongs to this link.
      record.web_data_id = 0;
    } else {
      const value = doubleEncodeURIComponent(await encryptValue(key, found));
      await requireUntouched();
      await callProcedure("modify", { ...common, name: field, value }, ofAccount);
      await requireCurrent(record, details);
      record[field] = found;
    }
  }

  await requireCurrent(record, details);
  await callProcedure("process_web_parsed", common, ofAccount);
  await requireCurrent(record, details);
  record.parse_date = Math.floor(Date.now() / 1000);
}

/** Encrypts an icon in a format that the server accepts for encrypted accounts; undefined if the icon can't be used. */
async function sealedIcon(address: string, key: CryptoKey): Promise<{ file: Blob; file_type: IconFormat } | undefined> {
  const icon = await optimizeUploadIcon(address);
  if (!icon) return undefined;
  const [, type, bytes = ""] = /^data:([^;]+);base64,(.+)$/.exec(icon) ?? [];
  const [file_type] = (Object.keys(ICON_TYPES) as IconFormat[]).filter((format) => ICON_TYPES[format] === type);
  if (!file_type) throw new Error(`Icons of the type "${type}" can't be saved.`);
  return { file: new Blob([await encryptValue(key, Uint8Array.fromBase64(bytes))]), file_type };
}
