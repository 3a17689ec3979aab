/**
 * Asks for the account's current password before something that takes more than being signed in. The dialog stays open until
 * the password is right, or somebody gives up.
 */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import type { PromptHandle } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";

/** Why the server hasn't done it. */
export interface Refusal {
  failure?: string | undefined;
  /** The field at fault, as the procedure calls it: "pass" is the one of this dialog. */
  item?: string | undefined;
}

export interface PasswordQuestion {
  /** Translated: why the password is needed. */
  text: string;
  /** Translated: what the button does. */
  label: string;
  /** Shown when nobody says why it didn't work. */
  failure: string;
  /** Does it with that password. Resolves with the refusal, or with nothing when the dialog may close. */
  send(pass: string): Promise<Refusal | undefined>;
}

export function askPassword({ failure, label, send, text }: PasswordQuestion): void {
  let isUnderWay = false;
  const submit = async (dialog: PromptHandle) => {
    if (isUnderWay) return;
    isUnderWay = true;
    dialog.submitButton?.buttonLoading();
    const refusal = await send(String(dialog.val)).catch((error: unknown): Refusal => {
      reportCaughtError(error);
      return {};
    });
    isUnderWay = false;
    dialog.submitButton?.buttonStopLoading();
    if (refusal) showRefusal(dialog, refusal, failure);
    else dialog.close();
  };
  const dialog = q("body").prompt(text, {
    title: lang("[[Password Verification =d6a2ef]]"),
    type: "password",
    buttons: [
      [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
      [label, submit, "submit"],
    ],
  });
  dialog.textInput!.attr("autocomplete", "current-password");
}

function showRefusal({ model, textInput }: PromptHandle, refusal: Refusal, fallback: string): void {
  const text = lang(refusal.failure || fallback);
  // Somebody has given up, and still has to know.
  if (!model.isConnected || refusal.item !== "pass") showHardMessage(text);
  else {
    textInput!.smartFocus().info(text);
    textInput![0]!.select();
  }
  q(model).shake();
}
