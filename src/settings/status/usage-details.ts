/** The remaining command line requests of the account, shown in the popover of the header */
import { type Allowance, type CommandLineUsage, WEBSITE_ADDRESS } from "../../../shared/protocol/index.ts";
import { currentLanguage, lang, parseServerTimestamp } from "../../core/texts/index.ts";
import { fill, makeElement } from "../../core/ui/index.ts";

export const GUIDE_ADDRESS = `${WEBSITE_ADDRESS}/documentation/dovenix-cli`;

/**
 * The type requires a text for every window, so a new kind of window doesn't compile until it has
 * one here.
 */
const WINDOWS: Readonly<Record<Allowance["window"], string>> = {
  minute: "[[This minute =usmint]]",
  hour: "[[This hour =ushour]]",
  day: "[[Today =usday0]]",
};

/** The rest of an allowance, in whole percent; 0 if there is no allowance */
function percentLeft({ allowed, remaining }: Pick<Allowance, "allowed" | "remaining">): number {
  // Also prevents a division by zero.
  if (allowed <= 0) return 0;
  // 45 remaining of 120 are 37.5, shown as 38. The limits turn 130 of 120 into 100, and a negative
  // remainder into 0.
  return Math.min(100, Math.max(0, Math.round((remaining / allowed) * 100)));
}

/**
 * Returns the term and its value as a flat pair, so that `flatMap` can put the pairs of all
 * allowances directly into one `dl`.
 */
function makeRow(allowance: Allowance): HTMLElement[] {
  const percent = new Intl.NumberFormat(currentLanguage()).format(percentLeft(allowance));
  const value = makeElement("dd", "basic-tooltip captureFocus", fill(lang("[[{percent}% left =usleft]]"), { percent }));
  // A `dd` can't be focused by default, and its tooltip should be reachable with the keyboard too.
  value.tabIndex = 0;
  const time = parseServerTimestamp(allowance.resets_at)?.toLocaleTimeString(currentLanguage(), {
    hour: "numeric",
    minute: "2-digit",
  });
  // If there is no parsed time, the text is filled with an empty one instead of "undefined".
  value.dataset["title"] = fill(lang("[[Resets at {time} =usrset]]"), { time: time ?? "" });
  return [makeElement("dt", "", lang(WINDOWS[allowance.window])), value];
}

/** Creates the content below the heading for the command line. */
export function makeUsageDetails({ exhausted, reading, writing }: CommandLineUsage): HTMLElement[] {
  const groups = [
    ["[[Reading =usread]]", reading],
    ["[[Changing =uswrit]]", writing],
  ] as const;
  // A group without allowances keeps its heading, followed by an empty list.
  const parts = groups.flatMap(([label, allowances]) => {
    const list = makeElement("dl");
    list.append(...allowances.flatMap(makeRow));
    return [makeElement("h4", "", lang(label)), list];
  });
  if (!exhausted) return parts;
  const note = makeElement(
    "p",
    "app-status-usage-note",
    `${lang("[[The command line has reached its limit for now. =uswait]]")} `,
  );
  const link = makeElement("a", "captureFocus", lang("[[Why? =uswhy0]]"));
  Object.assign(link, { href: `${GUIDE_ADDRESS}#allowances`, target: "_blank", rel: "noopener noreferrer" });
  note.append(link);
  // The note comes first, so the reason is read before the numbers.
  return [note, ...parts];
}
