/** Asks for the account's password before its encryption changes. The server confirms it, and gets it once more with the switch. */
import { ask, askPassword } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { callNow } from "../../server/requests/index.ts";

const FAILURE = "[[The password could not be checked. Please try again. =encpwf]]";

/** Says that the password or the key isn't right. */
export function wrongWord(name: string): string {
  return fill(lang("[[That isn’t the {word}. =encwrw]]"), { word: lang(name) });
}

/** Nobody can seal them: they lie with items of others. */
async function mayLoseNotes(): Promise<boolean> {
  const answer = await ask(
    lang("[[Some notes will be deleted =encnlt]]"),
    lang(
      "[[Your reminders in other people’s collections stay, but their notes can’t be sealed with your key. Copy what you still need. =encnlx]]",
    ),
    [
      { label: lang("[[Cancel =b4995d]]"), value: false },
      { label: lang("[[Continue =d6a302]]"), value: true, primary: true },
    ],
  );
  return answer === true;
}

/** Resolves with the right password, or with nothing when somebody has given up. */
export async function askAccountPassword(text: string): Promise<string | undefined> {
  let password: string | undefined;
  let losesNotes = false;
  const isRight = await askPassword({
    text: lang(text),
    label: lang("[[Confirm =d6a2fb]]"),
    failure: FAILURE,
    async send(typed) {
      const answer = await callNow("endToEndPassword", { password: typed });
      // Nothing but success counts as a right password.
      if (answer.success === "true") {
        password = typed;
        losesNotes = answer.loses_notes === "true";
      } else if (answer.password_incorrect) return { item: "pass", failure: wrongWord("[[account password =kbrwri]]") };
      else return answer;
      return undefined;
    },
  });
  return isRight && (!losesNotes || (await mayLoseNotes())) ? password : undefined;
}
