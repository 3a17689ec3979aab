/**
 * Every procedure that a page posts and the account server answers. Each area declares its own in a table; here they come
 * together. Pages and server import this one table, so that neither can drift.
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
/** What pages post for a procedure. */
export type PostOf<Name extends ProcedureName> = NonNullable<Procedures[Name]["post"]>;
export type AnswerOf<Name extends ProcedureName> = NonNullable<Procedures[Name]["answer"]>;
/** What the server's handler gets of it. */
export type FieldsOf<Name extends ProcedureName> = ReadFields<Procedures[Name]["fields"]>;

/** Whether a procedure is refused to whoever isn't signed in to the account that it is posted to. */
export function isForOwner(name: string): boolean {
  return (
    Object.hasOwn(procedures, name) && (procedures[name as ProcedureName].by as readonly Caller[]).includes("owner")
  );
}

/** Whether a request with this procedure and these fields only reads. Unknown procedures write. */
export function onlyReads(name: string, post: Readonly<Record<string, unknown>> = {}): boolean {
  if (!Object.hasOwn(procedures, name)) return false;
  const { reads, readsWith }: Procedure = procedures[name as ProcedureName];
  return reads || (readsWith !== undefined && ["1", "true", "read"].includes(String(post[readsWith])));
}
