/**
 * The dialog in which administrators give a user access, and the confirmation before allowing changes to a collection
 */
import type { CollectionRole } from "../../../shared/protocol/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { installXyselect, makeElement } from "../../core/ui/index.ts";
import { changeAccess } from "./change-access.ts";

/**
 * Lets an administrator choose an e-mail address and a role, and grants that user access. The form
 * in grantAccess checks the address, has confirmRole ask about the stronger roles and then sends
 * the change. It closes only on success, so that a declined question or an unknown address leaves
 * the input in place for another try. The order of the entries below matters: a role is looked up
 * by its place in the choice, and the first one is preselected.
 */
const ROLES: readonly (readonly [CollectionRole, string])[] = [
  ["read", "[[Read =cstrlr]]"],
  ["write", "[[Write =d577eoz]]"],
  ["admin", "[[Admin =cstrla]]"],
];

/** Asks before granting a permission whose effects can't be undone. Read access needs no confirmation. */
export async function confirmRole(role: CollectionRole): Promise<boolean> {
  if (role === "read") return true;
  const title = role === "write" ? "[[Grant Write Access? =dizme0v]]" : "[[Grant Admin Access? =cstgra]]";
  const text = "[[This permission can make permanent changes to the Collection. Continue? =dbmxos8]]";
  const isMeant = await ask(lang(title), lang(text), [
    { label: lang("[[Cancel =b4995d]]"), value: false },
    { label: lang("[[Grant access =cstgrb]]"), value: true, primary: true },
  ]);
  // Compared strictly, so an answer other than the grant button's value counts as a no.
  return isMeant === true;
}

/** Gives a user access. Resolves with their address, or undefined if the dialog was canceled. */
export function grantAccess(): Promise<string | undefined> {
  return new Promise((resolve) => {
    installXyselect();
    const fields = makeElement("div", "addUserFields");
    const email = makeElement("input", "textInputBox captureFocus");
    const label = lang("[[E-mail =shreml]]");
    Object.assign(email, { type: "email", maxLength: 255, placeholder: label, ariaLabel: label, autocomplete: "off" });
    const choice = makeElement("div", "xyselect-grid wide");
    choice.append(...ROLES.map(([, name]) => makeElement("span", "xyselect-place", lang(name))));
    fields.append(
      makeElement(
        "p",
        "",
        lang("[[The Dovenix account with this address will then be able to open this Collection. =cstint]]"),
      ),
      email,
      choice,
    );
    let [role] = ROLES[0]!;
    q(choice).xyselect({
      cols: ROLES.length,
      label: lang("[[Role =cstrol]]"),
      change(place) {
        // Assigns the outer variable that submit reads later. Place 1, for example, sets it to
        // "write".
        [role] = ROLES[place]!;
      },
    });

    const title = lang("[[Add User =tn8uk1y]]");
    let isBusy = false;
    const submit = async () => {
      const address = email.value.trim();
      if (isBusy) return;
      // The check for an empty text is needed as well: an e-mail field that isn't required is
      // valid when empty.
      if (!address || !email.checkValidity()) {
        q(email).info(lang("[[Enter an e-mail address. =cstmai]]"));
        return;
      }
      // Set before the confirmation, so that submitting again while the question or the request is
      // pending doesn't send the change twice.
      isBusy = true;
      const result = (await confirmRole(role)) && (await changeAccess("web_feed_access_add", { email: address, role }));
      isBusy = false;
      if (result === "unknown") q(email).info(lang("[[Nobody has an account with this address. =cstunk]]"));
      else if (result === "done") {
        // Must come before the close, which resolves with undefined. A promise keeps its first
        // result, so the address wins.
        resolve(address);
        dialog.close();
      }
    };
    const dialog = q("body").prompt(fields, {
      title,
      buttons: [
        [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
        [title, submit, "submit"],
      ],
    });
    const { close } = dialog;
    // Wraps the dialog's own method so that closing without success also settles the promise.
    // Otherwise the caller would wait forever.
    dialog.close = () => {
      close.call(dialog);
      resolve(undefined);
    };
    email.focus();
  });
}
