/** Ends the account's sessions on other devices, or on all of them. Both need the current password. */
import type { AnswerOf } from "../../../shared/protocol/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { ask, askPassword, type PasswordQuestion, type Refusal } from "../../core/page-plugins/index.ts";
import { forward } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { forgetLastAccount } from "../../server/last-account/index.ts";
import { callNow, invalidateAccountRequests, isRefused, mayLeave } from "../../server/requests/index.ts";
import { AppState, deleteUnsavedTexts } from "../../server/state/index.ts";
import { clearDevice, warnAboutRemainingData, withKeyWarning } from "./clear-device.ts";

const FAILURE = "[[Sessions could not be logged out. Please try again. =tok909]]";

type Revoked = AnswerOf<"revoke_other_tokens">;

/** Signs out all other devices and programs, but not this one. */
export function askToLogOutOthers(): Promise<void> {
  return askTwice({
    title: "[[Log Out Other Sessions? =tok914]]",
    message: withKeyWarning(
      lang(
        "[[This will log out every other Dovenix instance including CLI and integrations. This session will stay logged in. =tok913]]",
      ),
      "elsewhere",
    ),
    text: "[[For your security, to log out your other sessions you are also required to enter your current password. =tok911]]",
    async send(pass) {
      const answer = await callNow("revoke_other_tokens", { pass });
      const refusal = refusalIn(answer);
      if (refusal) return refusal;
      // Using the new session for the first time revokes all others again. Do that now, before the user signs in
      // elsewhere.
      void AppState.bookmarks.proc?.sync.pingUpdate?.({ force: true });
      const { revoked_count = 0 } = answer as Extract<Revoked, { success: "true" }>;
      const text =
        revoked_count > 0
          ? "[[Other sessions and connected integrations have been logged out. This session stayed logged in. =tok907]]"
          : "[[No other sessions were logged in. =tok908]]";
      showHardMessage(lang(text));
      return undefined;
    },
  });
}

/** Signs out everywhere, including here, and leaves the account. */
export function askToLogOutEverywhere(): Promise<void> {
  return askTwice({
    title: "[[Log Out Everywhere? =tok915]]",
    message: withKeyWarning(
      lang(
        "[[This will log out every Dovenix instance including CLI and integrations. This session will be logged out too. =tok916]]",
      ),
    ),
    text: "[[For your security, to log out all Dovenix instances you are also required to enter your current password. =tok910]]",
    async send(pass) {
      const { hash = "" } = AppState.bookmarks;
      // Afterwards, unsaved changes can't be saved any more.
      if (!(await mayLeave({ withKept: true }))) return undefined;
      const refusal = refusalIn(await callNow("revoke_all_tokens", { pass }));
      if (refusal) return refusal;
      invalidateAccountRequests(hash);
      forgetLastAccount();
      await deleteUnsavedTexts(hash);
      const isCleared = await clearDevice(hash);
      forward("/accounts");
      // Shown after the change of screen, which removes notices.
      if (!isCleared) warnAboutRemainingData();
      return undefined;
    },
  });
}

function refusalIn(answer: Revoked): Refusal | undefined {
  return isRefused(answer) ? (answer as Refusal) : undefined;
}

interface Question extends Pick<PasswordQuestion, "text" | "send"> {
  title: string;
  message: string;
}

async function askTwice({ message, send, text, title }: Question): Promise<void> {
  const label = lang("[[Log out =tok918]]");
  const isSure = await ask(lang(title), message, [
    { label: lang("[[Cancel =b4995d]]"), value: false },
    // Focused, because the password is asked for anyway
    { label, value: true, primary: true, focus: true },
  ]);
  if (isSure) await askPassword({ text: lang(text), label, failure: FAILURE, send });
}
