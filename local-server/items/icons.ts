/** The procedures that store and hand out the icons of items. */
import { type Handlers, malformed, RawAnswer, Refusal } from "../call/index.ts";
import { readIcon, storeIcon } from "../pictures/index.ts";
import { write } from "../write/index.ts";
import { editItem, requireItem } from "./tree.ts";

export const iconProcedures = {
  stack_icon({ ete_index, file, file_type, stack_id }, call) {
    return write(call, (change) => {
      const item = requireItem(change, stack_id);
      if (ete_index && ete_index !== item.ete_index) throw malformed();
      const icon = storeIcon(change.database, file, file_type, Boolean(item.ete_index));
      editItem(change, item, { icon });
      return { icon };
    });
  },

  get_icon({ force_text, stack_id }, call) {
    const { icon } = requireItem(call, stack_id);
    const found = icon && readIcon(call.database, icon);
    if (!found) return { success: "true", icon: "" };
    if (found.text !== undefined) return { success: "true", text: found.text };
    if (force_text) throw new Refusal({ error: "[[This icon is not encrypted. =icn1e9]]" });
    return new RawAnswer([found.content], found.type);
  },
} satisfies Partial<Handlers>;
