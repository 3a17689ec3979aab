/** Passes a request to the handler of its procedure, if the caller has the right to it, and returns the answer. */
import {
  type Answer,
  mergeAreas,
  type Procedure,
  type ProcedureName,
  procedures,
} from "../../shared/protocol/index.ts";
import {
  accountProcedures,
  approvalProcedures,
  deviceCodeProcedures,
  emailLoginProcedures,
  loginCodeProcedures,
  notificationProcedures,
  recoveryProcedures,
  removalProcedures,
  signInProcedures,
} from "../accounts/index.ts";
import { backgroundProcedures } from "../backgrounds/index.ts";
import {
  type AccountCall,
  type Call,
  type Handlers,
  malformed,
  type Post,
  RawAnswer,
  REFRESH_REQUIRED,
  Refusal,
  readCursor,
  readFields,
  referencedItems,
  withVisibleEvents,
} from "../call/index.ts";
import {
  collectionProcedures,
  collectionSettingProcedures,
  memberProcedures,
  shareProcedures,
  splashProcedures,
} from "../collections/index.ts";
import { copyDocument, documentProcedures, documentTexts, SectionLocks } from "../documents/index.ts";
import { encryptionProcedures } from "../encryption/index.ts";
import { captureProcedures, iconProcedures, importProcedures, itemProcedures } from "../items/index.ts";
import { mediaProcedures } from "../media/index.ts";
import { onboardingProcedures } from "../onboarding/index.ts";
import { openingProcedures } from "../opening/index.ts";
import { reminderProcedures, reminderTexts } from "../reminders/index.ts";
import { appDataProcedures, settingProcedures } from "../settings/index.ts";
import { type SiteReader, siteDataProcedures } from "../site-data/index.ts";
import { statusProcedures } from "../status/index.ts";
import { themeProcedures, userThemeProcedures } from "../themes/index.ts";
import { repeatedAnswer } from "../write/index.ts";
import { documentRefusal, enter, NoRight, requireItemRights } from "./rights.ts";

const REQUEST_ID_LENGTH = 100;
/** Slower calls are logged, in milliseconds. */
const SLOW = 100;

/** A handler with a general type, because the compiler can't match fields and handlers through a variable */
type AnyHandler = (
  fields: Readonly<Record<string, unknown>>,
  call: Call | AccountCall,
) => Answer | RawAnswer | Promise<Answer | RawAnswer>;

export function isProcedure(name: string | undefined): name is ProcedureName {
  return name !== undefined && Object.hasOwn(procedures, name);
}

/** Whether a page sends this for a document that it has open */
function isOfOpenDocument(name: ProcedureName, { fields }: Post): boolean {
  return name === "text_load" || name === "text_save" || (name === "sync" && Boolean(fields["document_editor"]));
}

export class Dispatcher {
  readonly #handlers: Handlers;
  readonly #report: (line: string) => void;

  /**
   * `report` receives lines about slow calls. `releases` and `newFeatures` are the files for the version log and for
   * announcements.
   */
  constructor(sites: SiteReader, report: (line: string) => void, releases: string, newFeatures: string) {
    this.#report = report;
    const locks = new SectionLocks();
    this.#handlers = mergeAreas(
      accountProcedures,
      appDataProcedures,
      approvalProcedures,
      backgroundProcedures,
      collectionProcedures,
      deviceCodeProcedures,
      documentProcedures(locks),
      collectionSettingProcedures,
      emailLoginProcedures,
      captureProcedures,
      encryptionProcedures([reminderTexts, documentTexts]),
      iconProcedures,
      importProcedures,
      itemProcedures(copyDocument),
      loginCodeProcedures,
      mediaProcedures,
      memberProcedures,
      notificationProcedures,
      onboardingProcedures,
      openingProcedures(sites, newFeatures, locks),
      recoveryProcedures,
      reminderProcedures,
      removalProcedures,
      settingProcedures,
      shareProcedures,
      signInProcedures,
      siteDataProcedures(sites),
      splashProcedures,
      statusProcedures(releases),
      themeProcedures,
      userThemeProcedures,
    );
  }

  async run(name: ProcedureName, post: Post, call: Call): Promise<Answer | RawAnswer> {
    const start = performance.now();
    try {
      return await this.#answer(name, post, call);
    } catch (error) {
      if (error instanceof Refusal && isOfOpenDocument(name, post)) return documentRefusal(error);
      if (error instanceof NoRight && name === "load") return error.obstacle;
      // The reason is given when the page loads again.
      if (error instanceof NoRight && name === "sync" && !error.answer.redirect_to_login && !error.answer.not_found) {
        return { success: "true", ...REFRESH_REQUIRED };
      }
      if (error instanceof Refusal) return error.answer;
      throw error;
    } finally {
      const duration = Math.round(performance.now() - start);
      // Log only the name, because the fields contain private data.
      if (duration > SLOW) this.#report(`${name} took ${duration} ms.`);
    }
  }

  async #answer(name: ProcedureName, post: Post, call: Call): Promise<Answer | RawAnswer> {
    const { by, fields: declared, forgets = false, writes }: Procedure = procedures[name];
    const handler = this.#handlers[name] as unknown as AnyHandler;
    const entry = enter(by, call);
    if (!entry) return handler(await readFields(declared, post), call);

    const { request_id: requestId = "", sync = "" } = writes ? post.fields : {};
    if (requestId.length > REQUEST_ID_LENGTH) throw malformed();
    const prepared = { ...call, ...entry, forgets, requestId };
    const begin = async () => {
      const fields = await readFields(declared, post);
      const named = referencedItems(declared, fields);
      const recheckRights = () => {
        const latest = enter(by, call)!;
        requireItemRights(call, latest, named);
        return latest;
      };
      return handler(fields, { ...prepared, ...recheckRights(), recheckRights });
    };
    const answer = repeatedAnswer(prepared) ?? (await begin());
    const cursor = readCursor(sync);
    return answer instanceof RawAnswer ? answer : withVisibleEvents(prepared, answer, cursor);
  }
}
