/**
 * Asks for the account's password before a change of its encryption. The server checks it now, and again when the
 * change is requested.
 */
import { ask, askPassword } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { callNow } from "../../server/requests/index.ts";

const FAILURE = "[[The password could not be checked. Please try again. =encpwf]]";

/** The message that the password or the key is wrong */
export function wrongSecretMessage(name: string): string {
  return fill(lang("[[That isn’t the {word}. =encwrw]]"), { word: lang(name) });
}

/** Asks whether to lose the notes of reminders in other users' collections, which can't be encrypted. */
async function mayLoseNotes(): Promise<boolean> {
  const answer = await ask(
    lang("[[Some notes will be deleted =encnlt]]"),
    lang(
      "[[Your reminders in other people’s collections stay, but their notes can’t be encrypted with your key. Copy anything you still need. =encnlx]]",
    ),
    [
      { label: lang("[[Cancel =b4995d]]"), value: false },
      { label: lang("[[Continue =d6a302]]"), value: true, primary: true },
    ],
  );
  return answer === true;
}

/** Resolves with the right password, or undefined if the user has canceled. */
export async function askAccountPassword(text: string): Promise<string | undefined> {
  let password: string | undefined;
  let losesNotes = false;
  const isRight = await askPassword({
    text: lang(text),
    label: lang("[[Confirm =d6a2fb]]"),
    failure: FAILURE,
    async send(typed) {
      const answer = await callNow("endToEndPassword", { password: typed });
      // Any other answer doesn't count as the right password.
      if (answer.success === "true") {
        password = typed;
        losesNotes = answer.loses_notes === "true";
      } else if (answer.password_incorrect)
        return { item: "pass", failure: wrongSecretMessage("[[account password =kbrwri]]") };
      else return answer;
      return undefined;
    },
  });
  return isRight && (!losesNotes || (await mayLoseNotes())) ? password : undefined;
}
