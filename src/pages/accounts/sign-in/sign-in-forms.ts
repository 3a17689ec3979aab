/**
 * The two forms of the accounts page, for logging in and for registering: what they post, and how they show that they
 * wait, that a field was refused, or that there was no answer. What follows a success is up to the page.
 */
import { lang } from "../../../core/translations.ts";
import { callProcedure, ProcedureError } from "../../../server/call.ts";
import type { FormRefusal, SignedInAnswer } from "../../../server/procedures.ts";
import { SessionStore } from "../../../server/session-token.ts";
import { isAccountHash } from "../last-account/index.ts";

/** By these names an answer speaks of a field or of the whole form. No other text of a server ever chooses an element. */
const REFUSABLE = ["form", "name", "email", "pass"];

export interface SignInOptions {
  /** Aborted when the page is left: answers that come later change nothing there. */
  left: AbortSignal;
  signedIn(answer: SignedInAnswer): void;
}

/** Brings the forms in the box to life. */
export function bindSignInForms(box: HTMLElement, options: SignInOptions): void {
  for (const input of box.querySelectorAll<HTMLInputElement>(".password")) addPasswordToggle(input);
  for (const form of box.querySelectorAll("form")) {
    form.addEventListener("submit", (event) => {
      event.preventDefault();
      void submit(form, options);
    });
    form.addEventListener("input", ({ target }) => clearErrors((target as Element).closest(".field") ?? form));
  }
}

/** Words the password toggles in the current language. */
export function labelPasswordToggles(box: HTMLElement): void {
  for (const toggle of box.querySelectorAll<HTMLElement>(".hidePassword")) {
    const visible = toggle.classList.contains("visible");
    const label = lang(visible ? "[[Hide password =b9b076]]" : "[[Show password =ba8e2d]]");
    toggle.title = label;
    toggle.ariaLabel = label;
  }
}

async function submit(form: HTMLFormElement, { left, signedIn }: SignInOptions): Promise<void> {
  const button = form.querySelector(".primary")!;
  // The button keeps the focus while it waits, so it isn't switched off.
  if (button.classList.contains("buttonLoading")) return;
  clearErrors(form);
  button.classList.add("buttonLoading");
  button.ariaBusy = "true";
  try {
    const answer = await post(form);
    if ("hash" in answer && answer.success === "true" && isAccountHash(answer.hash)) {
      if (answer.token) await SessionStore.write(answer.token);
      if (!left.aborted) signedIn(answer);
      return;
    }
    if (!left.aborted) showRefusal(form, answer);
  } catch (error) {
    if (!left.aborted) showFormError(form, failureText(form, error));
  }
  button.classList.remove("buttonLoading");
  button.ariaBusy = null;
}

function post(form: HTMLFormElement): Promise<SignedInAnswer | FormRefusal> {
  const fields = new FormData(form);
  const text = (name: string) => String(fields.get(name) ?? "");
  const flag = (name: string) => (fields.has(name) ? 1 : 0);
  const login = { email: text("email"), pass: text("pass"), stay_logged_in: flag("stay_logged_in") };
  return isRegistration(form)
    ? callProcedure("register", { name: text("name"), ...login, newsletter: flag("newsletter") })
    : callProcedure("login", login);
}

function isRegistration(form: HTMLFormElement): boolean {
  return form.classList.contains("registerView");
}

function failureText(form: HTMLFormElement, error: unknown): string {
  if (error instanceof ProcedureError && error.status === 0) {
    return "[[No connection to Dovenix. Please check your network and try again. =srvcon]]";
  }
  return isRegistration(form)
    ? "[[Your account could not be created. Please try again. =7e3ea4]]"
    : "[[Logging in did not work. Please try again. =ukh8n2]]";
}

/** Shows the first message of a refusal: beside its field, or above the button when it speaks of the whole form. */
function showRefusal(form: HTMLFormElement, refusal: FormRefusal): void {
  for (const [name, message] of Object.entries(refusal)) {
    if (!REFUSABLE.includes(name)) continue;
    const input = form.elements.namedItem(name);
    if (input instanceof HTMLInputElement) showFieldError(input, message);
    else if (name === "form") showFormError(form, message);
    else continue;
    return;
  }
  showFormError(form, failureText(form, undefined));
}

function showFieldError(input: HTMLInputElement, text: string): void {
  const line = errorLine(text);
  line.id = `${input.id}Error`;
  input.parentElement!.append(line);
  input.classList.add("invalid");
  input.ariaInvalid = "true";
  input.setAttribute("aria-describedby", line.id);
  input.focus();
}

/** Forgets the refusals within a form, or within the field that somebody is mending. */
function clearErrors(part: Element): void {
  for (const line of part.querySelectorAll(".fieldError")) line.remove();
  for (const input of part.querySelectorAll(".invalid")) {
    input.classList.remove("invalid");
    input.ariaInvalid = null;
    input.removeAttribute("aria-describedby");
  }
}

function showFormError(form: HTMLFormElement, text: string): void {
  form.querySelector(".primary")!.before(errorLine(text));
}

/** A line that says what went wrong, and is read out as soon as it is in the page. */
export function errorLine(text: string): HTMLElement {
  const template = document.getElementById("errorLine") as HTMLTemplateElement;
  const line = template.content.firstElementChild!.cloneNode(true) as HTMLElement;
  line.querySelector("span")!.textContent = lang(text);
  return line;
}

function addPasswordToggle(input: HTMLInputElement): void {
  const template = document.getElementById("passwordToggle") as HTMLTemplateElement;
  const toggle = template.content.firstElementChild!.cloneNode(true) as HTMLElement;
  input.after(toggle);
  toggle.addEventListener("click", () => {
    const visible = toggle.classList.toggle("visible");
    input.type = visible ? "text" : "password";
    labelPasswordToggles(input.parentElement!);
  });
}
