/** Asks for the account's password before its encryption changes. The server confirms it, and gets it once more with the switch. */
import { askPassword } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { callNow } from "../../server/requests/index.ts";

const FAILURE = "[[The password could not be checked. Please try again. =encpwf]]";

/** Says that the password or the key isn't right. */
export function wrongWord(name: string): string {
  return fill(lang("[[That isn’t the {word}. =encwrw]]"), { word: lang(name) });
}

/** Resolves with the right password, or with nothing when somebody has given up. */
export async function askAccountPassword(text: string): Promise<string | undefined> {
  let password: string | undefined;
  const isRight = await askPassword({
    text: lang(text),
    label: lang("[[Confirm =d6a2fb]]"),
    failure: FAILURE,
    async send(typed) {
      const answer = await callNow("endToEndPassword", { password: typed });
      // Nothing but success counts as a right password.
      if (answer.success === "true") password = typed;
      else if (answer.password_incorrect) return { item: "pass", failure: wrongWord("[[account password =kbrwri]]") };
      else return answer;
      return undefined;
    },
  });
  return isRight ? password : undefined;
}
