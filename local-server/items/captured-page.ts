/** Adds pages that people save from their browser, as its extension has read them. */
import type { Handlers } from "../call/index.ts";
import { write } from "../write/index.ts";
import { keepTitle, newItem } from "./items.ts";
import { insertItem } from "./tree.ts";

export const captureProcedures = {
  new_from_extension({ metaDescription, metaKeywords, text, title, url, ...more }, call) {
    return write(call, (change) => {
      const link = newItem(change, {
        ...more,
        is_url: true,
        nickname: title,
        value: url,
        description: metaDescription,
      });
      const texts = { ...link, keywords: metaKeywords ?? "", wordcloud: text ?? "" };
      const item = insertItem(change, more.parent_id, more.order_id ?? "end", texts);
      // What the page is called in its owner's browser stays: the server may only get to see a sign-in.
      if (title) keepTitle(change, item);
      return item;
    });
  },
} satisfies Partial<Handlers>;
