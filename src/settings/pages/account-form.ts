/**
 * The form for the account's name, its e-mail address and a new password. A name is saved immediately; everything else
 * requires the current password, which a dialog asks for.
 */
import type { AccountRefusal, PostOf } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { askPassword, type Refusal } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSettingsField, fill, makeElement, makeSettingsButton } from "../../core/ui/index.ts";
import { callNow, ProcedureError, WriteRefused } from "../../server/requests/index.ts";
import { account, followSetting, isOn, onAccountChange } from "../../server/state/index.ts";

const SAVE = "[[Save =stsave]]";
const FAILURE = "[[Your account could not be changed. Please try again. =staccf]]";
/** How long the button confirms a change, in milliseconds */
const SAVED_TIME = 1000;

type Changes = Pick<PostOf<"account">, "name" | "email" | "new_pass">;

/** The values that differ from the stored ones */
function changesIn(typed: Required<Changes>, stored: { name: string; email: string }): Changes {
  return {
    ...(typed.name !== stored.name && { name: typed.name }),
    ...(typed.email !== stored.email && { email: typed.email }),
    ...(typed.new_pass && { new_pass: typed.new_pass }),
  };
}

interface FieldProperties {
  name: string;
  type?: string;
  autocomplete: string;
  maxLength?: number;
}

class AccountForm {
  readonly #form = makeElement("form", "settingsForm");
  readonly #fields = {
    name: makeField({ name: "name", autocomplete: "name", maxLength: 100 }),
    email: makeField({ name: "email", type: "email", autocomplete: "username" }),
    new_pass: makeField({ name: "new_pass", type: "password", autocomplete: "new-password" }),
  };
  readonly #button = makeSettingsButton({ label: SAVE, look: "primary" });
  readonly #passwordHint = makeElement("span", "settingsHint");
  /**
   * The last request without an answer. The server may have accepted it. Sending it again then returns the same answer
   * without needing the password.
   */
  #unanswered: { text: string; request_id: string } | undefined;
  /** The account's values last shown in the fields */
  readonly #shown = { name: "", email: "" };

  constructor(body: HTMLElement, signal: AbortSignal) {
    const { email, name, new_pass } = this.#fields;
    new_pass.placeholder = lang("[[Leave empty to keep the current one =stpwkp]]");
    // The server validates the fields, and answers in the language of the page.
    this.#form.noValidate = true;
    this.#button.type = "submit";
    this.#follow();
    addSettingsField(this.#form, "[[Name =stname]]", name);
    addSettingsField(this.#form, "[[E-mail =stmail]]", email);
    addSettingsField(this.#form, "[[New password =stpwnw]]", new_pass).append(this.#passwordHint);
    this.#form.append(this.#button);
    body.append(this.#form);
    this.#form.addEventListener("submit", (event) => {
      event.preventDefault();
      if (!this.#button.disabled) this.#save();
    });
    onAccountChange("account", () => this.#follow(), signal);
    const hint = lang("[[A new password needs at least 12 characters. =stlonh]]");
    followSetting("strongPassword", (value) => (this.#passwordHint.textContent = isOn(value) ? hint : ""), signal);
  }

  /** Adopts changes made elsewhere, but keeps what the user is typing. */
  #follow(): void {
    for (const name of ["name", "email"] as const) {
      const field = this.#fields[name];
      if (field.value === this.#shown[name]) field.value = account[name];
      this.#shown[name] = account[name];
    }
  }

  #save(): void {
    const { email, name, new_pass } = this.#fields;
    const changes = changesIn({ name: name.value, email: email.value, new_pass: new_pass.value }, account);
    const secured = [
      ...(changes.email === undefined ? [] : [lang("[[email =sacmai]]")]),
      ...(changes.new_pass === undefined ? [] : [lang("[[password =sacpas]]")]),
    ];
    if (secured.length) {
      const text =
        "[[For your security, when changing your {items} you are also required to enter your current password. =l4z4y5]]";
      void askPassword({
        text: fill(lang(text), { items: secured.join(` ${lang("[[and =sacand]]")} `) }),
        label: lang("[[Confirm =stconf]]"),
        failure: FAILURE,
        send: (pass) => this.#send(changes, pass),
      });
    } else if (changes.name !== undefined) {
      void this.#send(changes).then((refusal) => refusal && showHardMessage(lang(refusal.failure || FAILURE)));
    }
  }

  /** Resolves with a refusal that doesn't concern a field of this form. */
  async #send(changes: Changes, pass?: string): Promise<Refusal | undefined> {
    const { hash } = account;
    const text = JSON.stringify(changes);
    const request_id = this.#unanswered?.text === text ? this.#unanswered.request_id : crypto.randomUUID();
    this.#unanswered = undefined;
    const hadFocus = document.activeElement === this.#button;
    this.#show("[[Saving =d6a2ed]]", true);
    let refusal: Refusal | undefined;
    try {
      const post = { sync: () => account.sync, request_id, ...changes, ...(pass !== undefined && { pass }) };
      await callNow("account", post, { sync: "user", appliesEvents: true });
      // Using the new session for the first time revokes all others. Do that now, before the user signs in elsewhere.
      if (changes.new_pass) void account.proc.sync.pingUpdate?.({ force: true });
      this.#finish(changes);
    } catch (error) {
      this.#show(SAVE, false);
      // A disabled button loses the focus.
      if (hadFocus && document.activeElement === document.body) this.#button.focus();
      // The user has closed the account, so this no longer matters.
      if (codeOf(error) === REQUEST_CANCELED || account.hash !== hash) return undefined;
      if (error instanceof ProcedureError && !error.isFinal) this.#unanswered = { text, request_id };
      refusal = error instanceof WriteRefused ? (error.answer as Partial<AccountRefusal>) : {};
      if (this.#showAtField(refusal as Partial<AccountRefusal>)) return undefined;
    }
    return refusal;
  }

  /** Shows the saved values. What the user has typed since stays. */
  #finish(saved: Changes): void {
    const { email, name, new_pass } = this.#fields;
    if (new_pass.value === saved.new_pass) new_pass.value = "";
    if (name.value === saved.name) name.value = account.name;
    if (email.value === saved.email) email.value = account.email;
    this.#show("[[Saved =stsavd]]", true);
    setTimeout(() => this.#show(SAVE, false), SAVED_TIME);
  }

  #show(label: string, isBusy: boolean): void {
    this.#button.textContent = lang(label);
    this.#button.disabled = isBusy;
    this.#button.classList.toggle("saving", isBusy);
  }

  /** Shows an error next to its field. Returns false if it doesn't concern a field of this form. */
  #showAtField({ failure, item, settings }: Partial<AccountRefusal>): boolean {
    // The name comes from the server, so only use it to select an existing field.
    const field = Object.entries(this.#fields).find(([name]) => name === item)?.[1];
    if (!settings || !field) return false;
    // A dialog above the form first has to close and return the focus.
    setTimeout(() => {
      q(field)
        .smartFocus()
        .info(lang(failure || FAILURE));
      q(field).shake();
    });
    return true;
  }
}

function makeField(properties: FieldProperties): HTMLInputElement {
  const field = makeElement("input");
  Object.assign(field, properties);
  return field;
}

export function mountAccountForm(body: HTMLElement, signal: AbortSignal): void {
  new AccountForm(body, signal);
}
