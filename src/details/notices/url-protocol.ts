/**
 * Shows a notice if a link's address uses plain http, with a button to change it and the other links of its site to
 * https.
 */
import { replaceUrlProtocol, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { doubleEncodeURIComponent } from "../../../shared/language/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement, makeGlyph } from "../../core/ui/index.ts";
import { jumpToBookmark } from "../../lists/index.ts";
import { callProcedure, createReadGuard, ProcedureError, WriteRefused } from "../../server/requests/index.ts";
import { account, canServerReadPages, sealItem, sealPost } from "../../server/state/index.ts";
import { slideClose, slideOpen, whenNotTypingBelow } from "../panels/index.ts";
import { type DetailsPart, type DetailsView, showRecord, viewsOf } from "../view/index.ts";
import { focusAbove } from "./focus-above.ts";
import { collectSameHostHttpBookmarks, isPlainHttp } from "./same-host.ts";
import { refreshSiteDataSuggestions } from "./site-data.ts";

const OPEN_LOCK = "M5 11h14a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2M7 11V7a5 5 0 0 1 9.9-1";

/** Thrown if the link's address isn't a web address or was changed in the meantime */
class AddressStays extends Error {}

/** The notice of each view with a plain http address */
const notices = new WeakMap<DetailsView, HTMLElement>();

/** Updates the notice for the address in the field. */
export function refreshUrlProtocolNotice(view: DetailsView, url: string): void {
  const isWanted = view.isEditable && isPlainHttp(url);
  const notice = notices.get(view);
  if (isWanted === (notice !== undefined)) return;
  const row = isWanted ? makeNotice(view) : notice!;
  if (isWanted) notices.set(view, row);
  else notices.delete(view);
  if (!isWanted) {
    if (row.contains(document.activeElement)) focusAbove(row);
    row.inert = true;
  }
  whenNotTypingBelow(view.$urlDetailsRow, view.signal, () => {
    if (!isWanted) slideClose(row, () => row.remove());
    else if (notices.get(view) === row) {
      view.$urlDetailsRow.after(row);
      if (row.isConnected) slideOpen(row);
    }
  });
}

function makeNotice(view: DetailsView): HTMLElement {
  const row = makeElement("div", "protocolNoticeRow eventLogEntry");
  const button = makeElement("a", "button protocolNoticeButton eventLogAction", lang("[[Turn on HTTPS =1izwup]]"));
  button.href = "#";
  button.role = "button";
  q(button).captureFocus();
  button.addEventListener("click", async (event) => {
    event.preventDefault();
    event.stopPropagation();
    if (button.ariaBusy) return;
    button.ariaBusy = "true";
    button.classList.add("buttonLoading");
    try {
      await turnOnHttps(view);
    } finally {
      button.ariaBusy = null;
      button.classList.remove("buttonLoading");
    }
  });
  row.append(makeGlyph(OPEN_LOCK), makeElement("span", "eventLogContent", lang("[[Not encrypted =dtnenc]]")), button);
  return row;
}

async function turnOnHttps(view: DetailsView): Promise<void> {
  const record = view.objMenuStack!;
  try {
    // The typed address counts, so save it first.
    await view.flushField("value");
  } catch {
    // The request functions have already shown the error.
    return;
  }
  try {
    await upgrade(record);
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return;
    console.warn("An address could not be changed to https.", error);
    showUrlProtocolFailure(record);
    return;
  }
  promptUrlProtocolDomainUpgrade(record);
}

/** Changes a link's address to https and shows it. Rejects if it can't be saved. */
async function upgrade(record: StackRecord): Promise<void> {
  const { stack_id, value } = record;
  const guard = createReadGuard();
  const changed = await guard.waitView(canServerReadPages() ? upgradeOnServer(stack_id) : rewrite(record));
  // The user may have continued typing.
  if (record.value === value) record.value = changed.value;
  record.web_data_id = changed.web_data_id ?? record.web_data_id;
  showRecord(record);
  refreshSiteDataSuggestions(record).catch((error: unknown) => {
    if (codeOf(error) !== REQUEST_CANCELED) console.warn(`No site data for item ${stack_id}.`, error);
  });
}

type ChangedAddress = Pick<StackRecord, "value" | "web_data_id">;

async function upgradeOnServer(stack_id: number): Promise<ChangedAddress> {
  const post = { stack_id, protocol: "https" } as const;
  const answer = await callProcedure("set_url_protocol", post, { sync: "user", appliesEvents: true });
  if (answer.is_web_address === "false") throw new AddressStays("The address is none of the web.");
  return { ...answer.applied, value: answer.value };
}

/** Used if the server can't read the addresses or isn't allowed to check them. */
async function rewrite(record: StackRecord): Promise<ChangedAddress> {
  const { stack_id, value: old } = record;
  const value = replaceUrlProtocol(old, "https");
  const guard = createReadGuard();
  await guard.waitView(sealItem(record));
  const { ete_index, fields } = await guard.waitView(sealPost({ value }));
  const post = { stack_id, name: "value", value: doubleEncodeURIComponent(fields.value) } as const;
  const answer = await callProcedure(
    "modify",
    { ...post, ...(ete_index && { ete_index }) },
    { sync: "user", appliesEvents: true },
  );
  return { ...answer, value };
}

function showUrlProtocolFailure(record: StackRecord): void {
  q("body").prompt(
    `HTTPS ${lang("[[could not be turned on for this bookmark. Its address has not changed. =dthtfl]]")}`,
    {
      title: lang("[[URL Upgrade Failed =cg713z]]"),
      buttons: [
        [lang("[[Show bookmark =dthtsh]]"), () => void jumpToBookmark(record), "close", "dark"],
        [lang("[[Okay =e2eoky]]"), null, "close", "cancel", "submit"],
      ],
    },
  );
}

/** Asks whether to change the other links of the site too. */
function promptUrlProtocolDomainUpgrade(record: StackRecord): void {
  const others = collectSameHostHttpBookmarks(account.stack, record);
  if (!others.length) return;
  const text =
    others.length === 1
      ? lang("[[Also turn on HTTPS for 1 other bookmark of this site? =dtht1o]]")
      : fill(lang("[[Also turn on HTTPS for {count} other bookmarks of this site? =dthtmo]]"), {
          count: others.length,
        });
  q("body").prompt(text, {
    title: lang("[[More bookmarks of this site =dthttl]]"),
    buttons: [
      [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
      [lang("[[Turn on HTTPS =1izwup]]"), () => void upgradeSameHostBookmarks(others), "close", "submit"],
    ],
  });
}

/** Changes links one after the other. A refusal only affects one link; if the server can't be reached, this stops. */
async function upgradeSameHostBookmarks(records: readonly StackRecord[]): Promise<void> {
  for (const record of records) {
    try {
      for (const view of viewsOf(record.stack_id)) await view.flushField("value");
      // The address may have been changed since.
      if (isPlainHttp(record.value)) await upgrade(record);
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      console.warn(`The address of item ${record.stack_id} was not changed.`, error);
      const isRefused = error instanceof AddressStays || error instanceof WriteRefused;
      if (!isRefused && !(error instanceof ProcedureError && error.isFinal)) return;
    }
  }
}

export const urlProtocol: DetailsPart = {
  build: (view, { value }) => refreshUrlProtocolNotice(view, value ?? ""),
  onAddressInput: (view, _record, url) => refreshUrlProtocolNotice(view, url),
  refresh: (view) => refreshUrlProtocolNotice(view, view.urlBar.$input.value),
  close(view) {
    notices.delete(view);
  },
};
