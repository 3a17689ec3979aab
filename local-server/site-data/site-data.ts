/** The procedures that read the web pages of links and fill in items from them */
import {
  isActualPage,
  LINK,
  type PreparedIcon,
  SITE_DATA_WAITING,
  type SiteData,
  type SiteDataProgress,
  type StackRecord,
} from "../../shared/bookmarks/index.ts";
import { ICON_TYPES, type LinkToRead } from "../../shared/protocol/index.ts";
import type { Account } from "../access/index.ts";
import { type AccountCall, type Handlers, Refusal, readLinks } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { editItem, findItem, requireGeneration, requireItem } from "../items/index.ts";
import { pictureFormat } from "../pictures/index.ts";
import { readSetting } from "../settings/index.ts";
import { type Change, refuseWhileConverting, write } from "../write/index.ts";
import { type SiteReader, type SiteRow, webAddress } from "./site-reader.ts";

/** How long a request waits for web pages before it answers that they are still being read */
const TIMEOUT = 4000;

const DISABLED = "proxy_disabled";

/** Why no web page can be read for an account, or "" */
function siteDataRefusal(database: Database, account: Account): string {
  if (account.converting) return "account_converting";
  if (account.key_check) return "account_encrypted";
  return readSetting(database, account.id, "proxy") === 0 ? DISABLED : "";
}

/** The same for previewing a page before it is saved. In an encrypted account, the user must have allowed that. */
function previewRefusal(database: Database, account: Account, isPrivate: boolean): string {
  if (!account.key_check || account.converting || !isPrivate) return siteDataRefusal(database, account);
  return readSetting(database, account.id, "proxy") === 1 ? "" : DISABLED;
}

interface Found extends SiteDataProgress {
  row?: SiteRow;
}

/** The state of an item's web page, and the data found there */
async function look(
  { account, database }: AccountCall,
  sites: SiteReader,
  wanted: LinkToRead,
  patience: number,
  isImported = false,
): Promise<Found> {
  const { stack_id } = wanted;
  const item = findItem(database, account.id, stack_id);
  const progress = { stack_id, web_data_id: item?.web_data_id ?? 0 };
  const reason = siteDataRefusal(database, account) || ineligibility(item, wanted);
  if (!item || reason) return { ...progress, status: "ineligible", reason };
  const row = await sites.look(account.id, item, patience, isImported);
  const { status } = row;
  if (status === "complete") return { ...progress, status, row };
  if (status === "failed") return { ...progress, status, reason: row.reason };
  return { ...progress, status, available_at_unix: Math.ceil(row.until / 1000) };
}

function ineligibility(item: StackRecord | undefined, wanted: LinkToRead): string {
  if (!item || (wanted.web_data_id || item.web_data_id) !== item.web_data_id) return "item_changed";
  return item.is_url === LINK && item.web_data_id && webAddress(item.value) ? "" : "no_web_address";
}

function lookAtAll(
  call: AccountCall,
  sites: SiteReader,
  wanted: readonly LinkToRead[],
  patience: number,
  isImported = false,
): Promise<Found[]> {
  return Promise.all(wanted.map((entry) => look(call, sites, entry, patience, isImported)));
}

function siteDataFrom({ row, ...progress }: Found): SiteData {
  const { stack_id, web_data_id, status, reason } = progress;
  if (!row) {
    const isUnderWay = SITE_DATA_WAITING.includes(status);
    return {
      stack_id,
      web_data_id,
      ...(isUnderWay ? { _proxy_pending: progress } : { _proxy_error: reason ?? status }),
    };
  }
  const { title, description, keywords, icon, http_status } = row;
  return {
    stack_id,
    web_data_id,
    nickname: title,
    title,
    description,
    keywords,
    icon,
    _proxy_quality: {
      http_status,
      has_title: title !== "",
      has_icon: icon !== "",
      has_description: description !== "",
    },
  };
}

/** The state of the links that a ping watches */
export async function siteDataProgress(
  call: AccountCall,
  sites: SiteReader,
  watched: string,
): Promise<(SiteDataProgress & { data?: SiteData })[]> {
  const found = await lookAtAll(call, sites, readLinks(watched), 0);
  return found.map(({ row, ...progress }) => ({
    ...progress,
    ...(row && { data: siteDataFrom({ ...progress, row }) }),
  }));
}

type Applied = Partial<Pick<StackRecord, "nickname" | "description" | "icon" | "title" | "keywords" | "parse_date">>;

/** Saves fields in an item, together with the data for searching. The web page then counts as finished. */
function apply(
  change: Change,
  item: StackRecord,
  fields: Applied,
  { title, keywords }: Pick<SiteData, "title" | "keywords">,
): Applied {
  const forSearch = { title: item.title || (title ?? ""), keywords: item.keywords || (keywords ?? "") };
  editItem(change, item, { ...fields, ...forSearch });
  const parse_date = Math.floor(change.now / 1000);
  change.database.run("UPDATE stack SET parse_date = ? WHERE stack_id = ?", parse_date, item.stack_id);
  return { ...fields, ...forSearch, parse_date };
}

/** The data found in an item's web page, if it has been read */
function foundPage({ database }: Change, { stack_id, web_data_id = 0 }: StackRecord): SiteRow | undefined {
  return database.one<SiteRow>(
    "SELECT * FROM site_data WHERE stack_id = ? AND web_data_id = ? AND status = 'complete'",
    stack_id,
    web_data_id,
  );
}

/**
 * Fills in a new link from its web page. Its title was only derived from the address, unless the user has entered one.
 */
function fill(change: Change, item: StackRecord, data: SiteData): SiteData {
  if (!isActualPage(data)) return data;
  const typed = change.database.one("SELECT 1 FROM stack WHERE stack_id = ? AND titled = 1", item.stack_id);
  const fields = {
    nickname: typed ? item.nickname : data.nickname || item.nickname,
    description: item.description || (data.description ?? ""),
    icon: item.icon || (data.icon ?? ""),
  };
  const applied = apply(change, item, fields, data);
  return { ...data, ...applied, _proxy_applied: applied };
}

/** The procedures of this folder. `sites` reads the web pages for all of them. */
export function siteDataProcedures(sites: SiteReader) {
  return {
    async process_web({ buffer, no_apply, selection }, call) {
      const found = await lookAtAll(call, sites, buffer, TIMEOUT);
      return write(call, (change) => {
        const stacks = found.map((entry) => {
          const data = siteDataFrom(entry);
          const item = entry.row && findItem(change.database, change.account.id, entry.stack_id);
          // The address may have been changed while its page was being read.
          if (!item || item.web_data_id !== entry.web_data_id) return data;
          if (!no_apply) return fill(change, item, data);
          if (!selection) return data;
          if (!item.icon && data.icon) editItem(change, item, { icon: data.icon });
          const isComplete = selection === "retry" || Boolean(item.parse_date);
          return {
            ...data,
            ...(!item.icon && data.icon && { _selected_icon: data.icon }),
            ...(isComplete && { _selected_complete: "true" as const }),
          };
        });
        const isDisabled = found.some(({ reason }) => reason === DISABLED);
        return { stacks, ...(isDisabled && { proxy_disabled: "true" as const }) };
      });
    },

    apply_proxy_suggestion({ expected_value, expected_web_data_id, fields: names, missing_only, stack_id }, call) {
      return write(call, (change) => {
        const item = requireItem(change, stack_id);
        const row = foundPage(change, item);
        const isCurrent =
          (expected_value ?? item.value) === item.value &&
          (expected_web_data_id ?? item.web_data_id) === item.web_data_id;
        if (!row || !isCurrent) {
          throw new Refusal({ error: "[[The website details are no longer current. =wdt3c5]]", code: "item_changed" });
        }
        const fields: Applied = {};
        for (const name of names) {
          const field = name === "title" ? "nickname" : name;
          const keepsOwn = !row[name] || (missing_only && item[field]);
          fields[field] = keepsOwn ? item[field] : row[name];
        }
        return { applied: apply(change, item, fields, row) };
      });
    },

    process_web_parsed({ ete_index = 0, stack_id }, call) {
      return write(call, (change) => {
        const item = requireItem(change, stack_id);
        refuseWhileConverting(change.account);
        requireGeneration(change, item, ete_index);
        // The texts of an encrypted item only come from its page.
        apply(change, item, {}, (!ete_index && foundPage(change, item)) || {});
        change.database.run("DELETE FROM site_data WHERE stack_id = ?", item.stack_id);
        return {};
      });
    },

    async prepare_proxy_icons({ source, stack_ids }, call) {
      const found = await lookAtAll(call, sites, stack_ids, TIMEOUT, source === "import");
      return write(call, (change) => {
        const results = found.map(({ row, ...progress }): PreparedIcon => {
          const item = findItem(change.database, change.account.id, progress.stack_id);
          if (!row || !item) return progress;
          const icon = item.icon || (item.web_data_id === progress.web_data_id ? row.icon : "");
          editItem(change, item, { icon });
          return {
            ...progress,
            status: row.icon ? "complete" : "no_valid_icon",
            ...(icon && { icon }),
            ...(item.parse_date && { parse_date: item.parse_date }),
          };
        });
        return { results };
      });
    },

    async proxy_details({ private: isPrivate, url }, { account, database }) {
      const code = previewRefusal(database, account, isPrivate === true);
      if (code) throw new Refusal({ error: "[[Pages aren’t read for this account. =pdt2k8]]", code });
      const address = webAddress(url);
      const page = address ? await sites.pageAt(account.id, address) : undefined;
      const { description = "", icon, keywords = "", status = 0, title = "", words = [] } = page ?? {};
      const format = icon && pictureFormat(icon);
      const quality = {
        http_status: status,
        has_title: title !== "",
        has_icon: Boolean(format),
        has_description: description !== "",
      };
      const isUsable = page !== undefined && isActualPage({ title, _proxy_quality: quality } as SiteData);
      return {
        success: isUsable ? "true" : "false",
        complete: isUsable ? "true" : "false",
        http_status: status,
        title,
        description,
        keywords,
        wordcloud: words.join(" "),
        icon: format ? `data:${ICON_TYPES[format]};base64,${icon!.toString("base64")}` : "",
      };
    },

    async proxy_icon({ url }, { account, database }) {
      const address = webAddress(url);
      const picture =
        address && !siteDataRefusal(database, account) ? await sites.pictureAt(account.id, address) : undefined;
      const format = picture && pictureFormat(picture);
      // Pages accept no other formats here.
      if (format !== "png" && format !== "jpg") {
        throw new Refusal({ error: "[[There is no usable picture at this address. =pxi7u4]]", code: "no_picture" });
      }
      return { success: "true", icon: `data:${ICON_TYPES[format]};base64,${picture!.toString("base64")}` };
    },
  } satisfies Partial<Handlers>;
}
