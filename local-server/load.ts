/** The load answer: everything that a page needs to open an account. */
import type { AccountSettings } from "../src/server/procedures.ts";
import { requireAccount } from "./accounts.ts";
import type { Handlers } from "./call.ts";
import { lastSeq } from "./event-log.ts";

/** The complete settings record of an account that has chosen nothing yet. */
function emptySettings(): AccountSettings {
  const groups = {
    config: {},
    display: {},
    ui: {},
    security: {},
    themes: {},
    media: {},
    extension: {},
    onboard: {},
    kiosk: {},
    branding: {},
    quick_bar_origin: {},
  };
  return { ...groups, _modified: structuredClone(groups) };
}

export const loadProcedures = {
  load(_post, call) {
    // Only accounts can be opened; a collection's address names none.
    if (!call.hash) return { success: "false", not_found: "true" };
    const account = requireAccount(call);
    return {
      success: "true",
      hash: account.hash,
      name: account.name,
      email: account.email,
      icon: account.icon,
      layout: "user",
      sync: lastSeq(call.database, account.id),
      stack: {},
      settings: emptySettings(),
      key_check: "",
      ete_index: 0,
      created: Math.floor(account.created / 1000),
      login_count: account.login_count,
    };
  },
} satisfies Partial<Handlers>;
