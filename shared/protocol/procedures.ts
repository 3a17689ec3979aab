/**
 * All procedures of the account server. Each area declares its own in a table, and this file merges them. Pages and the
 * server both import it, so that they can't diverge.
 */
import { accounts } from "./accounts.ts";
import { backgrounds } from "./backgrounds.ts";
import { collections } from "./collections.ts";
import { documents } from "./documents.ts";
import { encryption } from "./encryption.ts";
import { entrance } from "./entrance.ts";
import type { ReadFields } from "./fields.ts";
import { icons } from "./icons.ts";
import { items } from "./items.ts";
import { media } from "./media.ts";
import { mediaConsent } from "./media-consent.ts";
import { mergeAreas } from "./merge-areas.ts";
import { onboarding } from "./onboarding.ts";
import { opening } from "./opening.ts";
import type { Caller, Procedure } from "./procedure.ts";
import { reminders } from "./reminders.ts";
import { settings } from "./settings.ts";
import { shares } from "./shares.ts";
import { siteData } from "./site-data.ts";
import { status } from "./status.ts";
import { themes, userThemes } from "./themes.ts";

export const procedures = mergeAreas(
  accounts,
  backgrounds,
  collections,
  documents,
  encryption,
  entrance,
  icons,
  items,
  media,
  mediaConsent,
  onboarding,
  opening,
  reminders,
  settings,
  shares,
  siteData,
  status,
  themes,
  userThemes,
);

export type Procedures = typeof procedures;
export type ProcedureName = keyof Procedures;
/** The type of what pages post for a procedure */
export type PostOf<Name extends ProcedureName> = NonNullable<Procedures[Name]["post"]>;
export type AnswerOf<Name extends ProcedureName> = NonNullable<Procedures[Name]["answer"]>;
/** The type of what the server's handler receives */
export type FieldsOf<Name extends ProcedureName> = ReadFields<Procedures[Name]["fields"]>;

/** Whether a procedure is only for users who are signed in to the account at its address */
export function isForOwner(name: string): boolean {
  return (
    Object.hasOwn(procedures, name) && (procedures[name as ProcedureName].by as readonly Caller[]).includes("owner")
  );
}

/** Whether a request with this procedure and these fields only reads. Unknown procedures count as writes. */
export function onlyReads(name: string, post: Readonly<Record<string, unknown>> = {}): boolean {
  if (!Object.hasOwn(procedures, name)) return false;
  const { reads, readsWith }: Procedure = procedures[name as ProcedureName];
  return reads || (readsWith !== undefined && ["1", "true", "read"].includes(String(post[readsWith])));
}
