/**
 * Asks for the account's current password, or for its key, before something that takes more than being signed in. The dialog stays
 * open until the word is right, or somebody gives up.
 */
import { reportCaughtError } from "../error-reports/index.ts";
import { showHardMessage } from "../notices/index.ts";
import { q } from "../q/index.ts";
import { lang } from "../texts/index.ts";
import type { PromptHandle } from "./prompt.ts";

/** Why the server hasn't done it. */
export interface Refusal {
  failure?: string | undefined;
  /** The field at fault, as the procedure calls it: "pass" is the one of this dialog. */
  item?: string | undefined;
}

export interface PasswordQuestion {
  /** Translated, where it isn't the account's password that is asked for. */
  title?: string;
  /** Translated: why the password is needed. */
  text: string;
  /** Translated: what the button does. */
  label: string;
  /** Shown when nobody says why it didn't work. */
  failure: string;
  /** Does it with that password. Resolves with the refusal, or with nothing when the dialog may close. */
  send(pass: string): Promise<Refusal | undefined>;
  /** The button is red: what it does can't be undone. */
  isLoss?: boolean;
}

/** Asks, and resolves with whether it was done: false when somebody has given up or left the screen. */
export function askPassword({ failure, isLoss, label, send, text, title }: PasswordQuestion): Promise<boolean> {
  let isUnderWay = false;
  let isDone = false;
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
    isDone = !refusal;
    if (refusal) showRefusal(dialog, refusal, failure);
    else dialog.close();
  };
  return new Promise((resolve) => {
    const dialog = q("body").prompt(text, {
      title: title ?? lang("[[Password Verification =d6a2ef]]"),
      type: "password",
      buttons: [
        [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
        [label, submit, "submit"],
      ],
    });
    dialog.textInput!.attr("autocomplete", title === undefined ? "current-password" : "off");
    if (title !== undefined) dialog.textInput!.attr("placeholder", title);
    if (isLoss) dialog.submitButton!.removeClass("primary").addClass("danger");
    // Every way to end it comes by here.
    const { close } = dialog;
    dialog.close = () => {
      close.call(dialog);
      resolve(isDone);
    };
  });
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
