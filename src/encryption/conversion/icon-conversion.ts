/**
 * Converts an icon, which the server stores separately from its item: loads it, decrypts it if necessary, encrypts it
 * if the account has a key, and replaces the old one. An icon that can't be converted is dropped, so that it doesn't
 * stop the conversion.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { ConversionRecord, ProcedureName } from "../../../shared/protocol/index.ts";
import { optimizeUploadIconBlob } from "../../core/images/index.ts";
import { applyAnswerEvents, createReadGuard, guardedFetch, isRefused } from "../../server/requests/index.ts";
import { account, isSealedAccount, missingKeys, openSealed, sealBytes } from "../../server/state/index.ts";
import { bytesToBlob } from "../keys/end-to-end-crypto.ts";
import { ConversionRefused, steer } from "./conversion-requests.ts";

/** Set by the build */
declare const __APP_VERSION__: string;

const MAX_WAIT = 120_000;

/** Decrypted pictures by their names on the server, because many links share the icon of their site */
export type KnownPictures = Map<string, Blob>;

/** More would use too much memory, and most icons are close to others of the same site. */
const MAX_KNOWN = 500;

interface Converted {
  /** The item's new icon; "" for none */
  icon: string;
  conversion?: ConversionRecord | undefined;
}

type IconAnswer = Record<string, unknown> & { conversion?: ConversionRecord };

/** Sends a request about an icon. Resolves with the picture, or with the server's response if it isn't one. */
async function postIconRequest(name: ProcedureName, post: Record<string, string | Blob>): Promise<Blob | IconAnswer> {
  const body = new FormData();
  for (const [field, value] of Object.entries({ proc: name, app_version: __APP_VERSION__, ...post })) {
    body.append(field, value);
  }
  const signal = AbortSignal.timeout(MAX_WAIT);
  const response = await guardedFetch(account.url(), { body, signal });
  if (!response.ok) throw new Error(`Icon request failed (HTTP ${response.status}).`);
  const picture = await response.blob();
  if (/^image\//i.test(picture.type) && picture.size) return picture;
  let answer: IconAnswer;
  try {
    answer = JSON.parse(await picture.text());
  } catch (cause) {
    throw new Error("The answer to an icon request can't be read.", { cause });
  }
  if (isRefused(answer)) throw new ConversionRefused("The server has refused an icon.", answer.conversion);
  return answer;
}

/** Asks the server to remove an item's icon. */
export async function skipConversionIcon({ icon, stack_id }: StackRecord, conversionId: string): Promise<Converted> {
  const answer = await steer("skip_icon", conversionId, { stack_id, expected_icon: icon });
  if (answer.icon) throw new Error("An icon that can't be converted could not be removed.");
  return { icon: "", conversion: answer.conversion };
}

/** Converts an item's icon, as part of a conversion of the account or for this item alone. */
export async function convertItemIcon(
  record: StackRecord,
  conversionId = "",
  known: KnownPictures = new Map(),
): Promise<Converted> {
  const { ete_index = 0, icon, stack_id } = record;
  const guard = createReadGuard();
  const id = String(stack_id);
  const found = known.get(icon) ?? (await guard.waitView(postIconRequest("get_icon", { stack_id: id })));
  let picture: Blob;
  if (found instanceof Blob) {
    picture = found;
    if (known.size < MAX_KNOWN) known.set(icon, picture);
  } else {
    const { text } = found;
    if (found["icon"] === "" && !text) return { icon: "" };
    const bytes = typeof text === "string" && text ? await guard.waitView(openSealed(text, ete_index)) : null;
    if (!(bytes instanceof Uint8Array) || !bytes.length) {
      // Only drop the icon if no key is missing.
      if ((await guard.waitView(missingKeys(account))).length) throw new Error("A key for the icons is missing.");
      if (!conversionId) throw new Error("An item's icon can't be decrypted.");
      console.warn("An icon can't be decrypted, and is skipped.", stack_id, icon);
      return skipConversionIcon(record, conversionId);
    }
    picture = bytesToBlob(bytes, "application/octet-stream");
  }

  let file = picture;
  let generation = 0;
  if (isSealedAccount()) {
    const sealed = await guard.waitView(sealBytes(new Uint8Array(await picture.arrayBuffer())));
    file = new Blob([sealed.text]);
    generation = sealed.ete_index;
  } else if (icon.endsWith(".svg")) {
    // The server doesn't accept SVG images.
    const drawing = new Blob([picture], { type: "image/svg+xml" });
    const bitmap = await guard.waitView(optimizeUploadIconBlob(drawing));
    if (!bitmap && conversionId) return skipConversionIcon(record, conversionId);
    file = bitmap ?? picture;
  }
  const post = {
    stack_id: id,
    ...(conversionId && { conversion_id: conversionId }),
    ete_index: String(generation),
    file,
  };
  const saved = await guard.waitView(postIconRequest("save_icon", post));
  const name = saved instanceof Blob ? "" : saved["icon"];
  if (typeof name !== "string" || !name || name.startsWith("!")) {
    throw new Error("The server hasn't returned the address of a converted icon.");
  }
  // Otherwise the page would treat its own change as one of another window.
  if (!conversionId) await applyAnswerEvents(saved);
  return { icon: name, conversion: (saved as IconAnswer).conversion };
}
