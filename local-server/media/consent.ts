/** Whose players may be loaded in an account's pages. The choices are stored in the account's settings. */
import {
  type ConsentAction,
  WIDGET_PROVIDER_KEYS,
  type WidgetChoice,
  type WidgetConsentState,
} from "../../shared/protocol/index.ts";
import type { Account } from "../access/index.ts";
import { type Handlers, malformed } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { readSetting, saveSetting } from "../settings/index.ts";
import { type Change, write } from "../write/index.ts";

interface StoredConsent {
  epoch: string;
  choices: Partial<Record<string, WidgetChoice>>;
  allowFuture: boolean;
}

function storedConsent(database: Database, account: Account): StoredConsent {
  const stored = readSetting(database, account.id, "mediaEmbedConsent");
  return stored ? JSON.parse(stored) : { epoch: "0", choices: {}, allowFuture: false };
}

function readConsent(database: Database, account: Account): WidgetConsentState {
  const { allowFuture, choices, epoch } = storedConsent(database, account);
  const setting = readSetting(database, account.id, "mediaEmbed") ?? null;
  const all = WIDGET_PROVIDER_KEYS.flatMap((key) => {
    const choice = choices[key] ?? (allowFuture ? "allow" : undefined);
    return choice ? [[key, choice] as const] : [];
  });
  // Content loaded from elsewhere reveals something to others, so in an encrypted account it is off until the user
  // allows it.
  const enabled = setting === null ? !account.key_check : setting === 1;
  return { epoch, choices: Object.fromEntries(all), allowFuture, setting, enabled };
}

function store(change: Change, { allowFuture, choices, epoch }: StoredConsent): void {
  saveSetting(change, "mediaEmbedConsent", JSON.stringify({ epoch, choices, allowFuture }));
}

function decide(change: Change, action: ConsentAction, provider: string): void {
  const { allowFuture, choices, epoch } = storedConsent(change.database, change.account);
  const choice = action === "deny" ? "deny" : "allow";
  store(change, {
    epoch,
    choices: { ...choices, [provider]: choice },
    allowFuture: allowFuture || action === "allowAll",
  });
}

export const consentProcedures = {
  mediaEmbed({ value }, call) {
    return write(call, (change) => {
      const { database, account } = change;
      const { epoch } = storedConsent(database, account);
      // Reset the choices first, so that no window can use the old ones once players are on.
      store(change, { epoch: String(Number(epoch) + 1), choices: {}, allowFuture: false });
      saveSetting(change, "mediaEmbed", value);
      return { mediaEmbedConsent: readConsent(database, account) };
    });
  },

  mediaEmbedConsent({ action, epoch, provider }, call) {
    if (action !== "read" && !provider) throw malformed();
    return write(call, (change) => {
      const { account, database } = change;
      const state = readConsent(database, account);
      // If the epoch has changed, players have been turned off since the question was shown.
      if (action !== "read" && state.enabled && epoch === state.epoch) decide(change, action, provider!);
      return { mediaEmbedConsent: readConsent(database, account), widget_viewer: account.hash };
    });
  },
} satisfies Partial<Handlers>;
