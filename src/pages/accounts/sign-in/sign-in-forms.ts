/**
 * The two forms of the accounts page, for signing in and for registering: their requests, their busy state, and errors
 * for a field or for the whole form. The page decides what happens after a success.
 */
import type { FormRefusal, SignedInAnswer } from "../../../../shared/protocol/index.ts";
import { showHardMessage } from "../../../core/notices/index.ts";
import { clearFieldErrors, showFieldError } from "../../../core/page-plugins/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { isAccountHash } from "../../../server/last-account/index.ts";
import { ProcedureError } from "../../../server/requests/index.ts";
import { postAccountRequest } from "../entrance/account-request.ts";
import { addPasswordToggle } from "../entrance-frame/index.ts";

/**
 * The names by which an answer can refer to a field or to the whole form. No other text of a server is used to select
 * an element.
 */
const REFUSABLE = ["form", "name", "email", "pass"];
/** Other properties of answers */
const NOT_SHOWN = ["success", "failure", "error", "code"];

const NOT_REGISTERED = "[[Your account could not be created. Please try again. =7e3ea4]]";

/** Messages for codes that concern the whole form, replacing those of the answer */
const FORM_FAILURES = new Map([
  [
    "app_registration_unavailable",
    "[[New accounts can’t be created in the app at the moment. Please register on the Dovenix website. =da77fb]]",
  ],
  ["registration_throttled", "[[Too many accounts were created here. Please try again later. =tz33n0]]"],
  ["registration_failed", NOT_REGISTERED],
]);

const SHAKE_TIME = 2000;

export interface SignInOptions {
  /** Aborted when the page is left, so that later answers are ignored */
  left: AbortSignal;
  /** Called before anything is sent. */
  mayBegin(): boolean;
  /** The form stays busy until this resolves. */
  signedIn(answer: SignedInAnswer): Promise<void>;
}

/** Binds the forms in the box. */
export function bindSignInForms(box: HTMLElement, options: SignInOptions): void {
  for (const input of box.querySelectorAll<HTMLInputElement>(".password")) addPasswordToggle(input);
  for (const form of box.querySelectorAll("form")) {
    form.addEventListener("submit", (event) => {
      event.preventDefault();
      void submitLoginForm(form, options);
    });
    form.addEventListener("input", ({ target }) => clearFieldErrors((target as Element).closest(".field") ?? form));
  }
}

async function submitLoginForm(form: HTMLFormElement, { left, mayBegin, signedIn }: SignInOptions): Promise<void> {
  // Not disabled while it is busy, so that the button keeps the focus
  const button = q(form).find(".primary");
  if (button.hasClass("buttonLoading") || !mayBegin()) return;
  clearFieldErrors(form);
  button.buttonLoading();
  try {
    const answer = await post(form);
    if (left.aborted) return;
    if ("hash" in answer && answer.success === "true" && isAccountHash(answer.hash)) await signedIn(answer);
    else showRefusal(form, answer);
  } catch (error) {
    if (!left.aborted) showFormError(form, failureText(form, error));
  } finally {
    button.buttonStopLoading();
  }
}

function post(form: HTMLFormElement): Promise<SignedInAnswer | FormRefusal> {
  const fields = new FormData(form);
  const text = (name: string) => String(fields.get(name) ?? "");
  const flag = (name: string) => (fields.has(name) ? 1 : 0);
  const login = { email: text("email"), pass: text("pass") };
  const stay_logged_in = flag("stay_logged_in");
  return isRegistration(form)
    ? postAccountRequest("register", {
        name: text("name"),
        ...login,
        newsletter: flag("newsletter"),
        stay_logged_in,
      })
    : postAccountRequest("login", { ...login, stay_logged_in });
}

function isRegistration(form: HTMLFormElement): boolean {
  return form.classList.contains("registerView");
}

function failureText(form: HTMLFormElement, error?: unknown): string {
  if (error instanceof ProcedureError && error.status === 0) {
    return "[[No connection to Dovenix. Please check your network and try again. =srvcon]]";
  }
  return isRegistration(form) ? NOT_REGISTERED : "[[You could not be logged in. Please try again. =ukh8n2]]";
}

/** Shows the first message of a refusal, beside its field or for the whole form. */
function showRefusal(form: HTMLFormElement, refusal: FormRefusal): void {
  for (const [name, message] of Object.entries(refusal)) {
    if (NOT_SHOWN.includes(name)) continue;
    const input = REFUSABLE.includes(name) && form.elements.namedItem(name);
    if (input instanceof HTMLInputElement) showFieldError(input, message);
    else if (name === "form") showFormError(form, FORM_FAILURES.get(refusal.failure ?? "") ?? message);
    else {
      console.warn(`Could not find input for key: ${name}.`);
      continue;
    }
    shakeBox(form);
    return;
  }
  showFormError(form, failureText(form));
}

/** The sign-in form has no line for general errors. */
function showFormError(form: HTMLFormElement, text: string): void {
  if (isRegistration(form)) form.querySelector(".primary")!.before(errorLine(text));
  else showHardMessage(lang(text));
}

function shakeBox(form: HTMLFormElement): void {
  const box = form.parentElement!;
  box.classList.add("shake");
  setTimeout(() => box.classList.remove("shake"), SHAKE_TIME);
}

/** Creates a line with an error, which screen readers read immediately. */
export function errorLine(text: string): HTMLElement {
  const line = document.createElement("p");
  line.className = "fieldError";
  line.role = "alert";
  line.textContent = lang(text);
  return line;
}
