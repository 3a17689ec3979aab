/** Adds pages that users save from their browser, as the browser extension has read them. */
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
      // The title in the user's browser is kept, because the server may only see a sign-in page.
      if (title) keepTitle(change, item);
      return item;
    });
  },
} satisfies Partial<Handlers>;
