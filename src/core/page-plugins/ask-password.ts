/**
 * Asks for the account's current password, or for its key, before an action that needs more than being signed in. The
 * dialog stays open until the password is right or the user cancels.
 */
import { reportCaughtError } from "../error-reports/index.ts";
import { showHardMessage } from "../notices/index.ts";
import { q } from "../q/index.ts";
import { lang } from "../texts/index.ts";
import type { PromptHandle } from "./prompt.ts";

/** Why the server has refused */
export interface Refusal {
  failure?: string | undefined;
  /** The field that was refused, by its name in the procedure: "pass" is the field of this dialog. */
  item?: string | undefined;
}

export interface PasswordQuestion {
  /** Translated. Only needed if it isn't the account's password. */
  title?: string;
  /** Translated: why the password is needed */
  text: string;
  /** Translated: the label of the button */
  label: string;
  /** Shown if the refusal has no text. */
  failure: string;
  /** Performs the action with this password. Resolves with the refusal, or undefined if it succeeded. */
  send(pass: string): Promise<Refusal | undefined>;
  /** Makes the button red, because the action can't be undone. */
  isDestructive?: boolean;
}

/**
 * Asks for the password. Resolves with whether the action was performed: false if the user has canceled or left the
 * screen.
 */
export function askPassword({ failure, isDestructive, label, send, text, title }: PasswordQuestion): Promise<boolean> {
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
    if (isDestructive) dialog.submitButton!.removeClass("primary").addClass("danger");
    // Every way of closing the dialog calls this.
    const { close } = dialog;
    dialog.close = () => {
      close.call(dialog);
      resolve(isDone);
    };
  });
}

function showRefusal({ model, textInput }: PromptHandle, refusal: Refusal, fallback: string): void {
  const text = lang(refusal.failure || fallback);
  // If the dialog has been closed in the meantime, the user still has to be told.
  if (!model.isConnected || refusal.item !== "pass") showHardMessage(text);
  else {
    textInput!.smartFocus().info(text);
    textInput![0]!.select();
  }
  q(model).shake();
}
