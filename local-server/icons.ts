/** The procedures that store, hand out and fetch icons and account pictures. */
import { ICON_TYPES } from "../shared/protocol/index.ts";
import { requireAccount } from "./accounts.ts";
import { type Handlers, malformed, RawAnswer, Refusal, wholeNumber } from "./call.ts";
import { pictureFormat, readIcon, storeIcon, storePicture } from "./pictures.ts";
import { siteDataRefusal } from "./site-data.ts";
import { webAddress } from "./site-reader.ts";
import { editItem, requireItem } from "./tree.ts";
import { write } from "./write.ts";

/** The content of a posted file. Refuses the request when there is none. */
export async function contentOf(file: File | undefined): Promise<Uint8Array> {
  if (!file?.size) throw malformed();
  return new Uint8Array(await file.arrayBuffer());
}

export const iconProcedures = {
  async stack_icon(post, call) {
    const content = await contentOf(call.file);
    return write(call, post, (change) => {
      const item = requireItem(change, wholeNumber(post.stack_id));
      if (post.ete_index && Number(post.ete_index) !== item.ete_index) throw malformed();
      const icon = storeIcon(change.database, content, post.file_type, Boolean(item.ete_index));
      editItem(change, item, { icon });
      return { icon };
    });
  },

  get_icon(post, { database, ...call }) {
    const account = requireAccount({ database, ...call });
    const { icon } = requireItem({ database, account }, wholeNumber(post.stack_id));
    const found = icon && readIcon(database, icon);
    if (!found) return { success: "true", icon: "" };
    if (found.text !== undefined) return { success: "true", text: found.text };
    if (post.force_text === "1") throw new Refusal({ error: "[[This icon is not encrypted. =icn1e9]]" });
    return new RawAnswer(new Uint8Array(found.content), found.type);
  },

  async proxy_icon(post, call) {
    const account = requireAccount(call);
    const address = webAddress(post.url ?? "");
    const picture =
      address && !siteDataRefusal(call.database, account) ? await call.sites.pictureAt(address) : undefined;
    const format = picture && pictureFormat(picture);
    // Pages take no other formats in this way.
    if (format !== "png" && format !== "jpg") {
      throw new Refusal({ error: "[[There is no usable picture at this address. =pxi7u4]]", code: "no_picture" });
    }
    return { success: "true", icon: `data:${ICON_TYPES[format]};base64,${picture!.toString("base64")}` };
  },

  async account_icon(post, call) {
    const content = await contentOf(call.file);
    return write(call, post, ({ database, account }) => {
      const icon = storePicture(database, content);
      database.run("UPDATE account SET icon = ? WHERE id = ?", icon, account.id);
      return { icon };
    });
  },
} satisfies Partial<Handlers>;
