/** The initial state of the privacy dialog's switches, which is saved if the user just continues */
import type { ScriptBookmarkSettings } from "../../../shared/bookmarks/index.ts";
import {
  PRIVACY_CHOICES,
  type PrivacyChoice,
  type PrivacyDialogOptions,
  type PrivacySelections,
} from "../../server/state/index.ts";

export interface PrivacyStart extends Pick<PrivacyDialogOptions, "initialSelections"> {
  /** Whether the account is encrypted or about to be */
  isEncrypted: boolean;
  /** The account's previous choices */
  config: Readonly<Record<string, unknown>>;
  scripts: ScriptBookmarkSettings;
}

const OFF: ReadonlySet<unknown> = new Set([0, "0", false, ""]);

/**
 * For an encrypted account, previous choices don't apply to site data and media, because the user has to agree
 * explicitly that others may learn what the account contains.
 */
export function startingSelections({
  config,
  initialSelections = {},
  isEncrypted,
  scripts,
}: PrivacyStart): PrivacySelections {
  const open = isEncrypted ? 0 : 1;
  const stored = (name: PrivacyChoice) => (OFF.has(config[name]) ? 0 : 1);
  const selections: PrivacySelections = {
    proxy: isEncrypted ? 0 : stored("proxy"),
    mediaEmbed: open,
    javascriptBookmarksEnabled: scripts.ownEnabled ? 1 : 0,
    javascriptPublicCollectionBookmarksEnabled: scripts.publicEnabled ? 1 : 0,
    reminders: stored("reminders"),
  };
  for (const choice of PRIVACY_CHOICES) {
    const given = initialSelections[choice];
    if (given === 0 || given === "0") selections[choice] = 0;
    else if (given === 1 || given === "1") selections[choice] = 1;
  }
  return selections;
}
