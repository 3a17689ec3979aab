/**
 * The views that replace the accounts on the sheet: a sign-in that is waiting for the browser, an approval that was
 * given, or the reason why it wasn't. Styles use a class of the root element.
 */
import { markPageReady } from "../../../core/routing/index.ts";
import { setViewText } from "../entrance-frame/index.ts";

const CLASSES = {
  /** An account has to be chosen for an approval. */
  choosing: "extension-auth-select",
  /** The desktop application or this browser is waiting for an approval given elsewhere. */
  waiting: "extension-auth-preflight",
  approved: "extension-auth-approved",
  error: "extension-auth-error",
} as const;
export type EntranceState = keyof typeof CLASSES;

export interface Outcome {
  title: string;
  message: string;
  /** Details of the error */
  details?: string;
  /** The shortcut that opens the desktop application */
  shortcut?: string;
  /** Whether choosing an account again may help */
  mayChooseAgain?: boolean;
}

function part(name: string): HTMLElement | null {
  return document.querySelector(`.extensionAuth${name}`);
}

export function isEntranceState(state: EntranceState): boolean {
  return document.documentElement.classList.contains(CLASSES[state]);
}

/** Enters a state. If omitted, the sheet shows its accounts and forms. */
export function setEntranceState(state?: EntranceState): void {
  const { classList } = document.documentElement;
  classList.remove(...Object.values(CLASSES));
  if (state) classList.add(CLASSES[state]);
}

/** Shows why an account is being chosen, above the list of accounts. */
export function showChoice(choice: { eyebrow: string; prompt: string; action: string }): void {
  setEntranceState("choosing");
  setViewText(part("SelectEyebrow"), choice.eyebrow);
  setViewText(part("SelectText"), choice.prompt);
  setViewText(part("SelectActionText"), choice.action);
  part("SelectPrompt")?.removeAttribute("hidden");
}

/** Shows a line below the message of the view. */
export function showDetails(text = ""): void {
  const details = part("ApprovalDetails");
  setViewText(details, text);
  details?.classList.toggle("active", text !== "");
}

/** Shows that a sign-in is waiting. `open` is the button that leads to the browser. */
export function showWaiting({ title, message, open }: { title: string; message: string; open: string }): void {
  setEntranceState("waiting");
  showTexts({ title, message });
  setViewText(part("OpenBrowserButton"), open);
  showControls("OpenBrowserButton");
  setViewText(part("CloseTab"), "[[Cancel =b4995d]]");
  part("OpenBrowserButton")?.focus();
}

/** Shows the result of an approval. */
export function showApprovalOutcome(kind: "approved" | "error", outcome: Outcome): void {
  setEntranceState(kind);
  showTexts(outcome);
  setViewText(part("CloseTab"), "[[Close tab =d6a176]]");
  showControls(outcome.mayChooseAgain ? "ChooseAgain" : "");
  part("ApprovalTitle")?.focus();
}

/** Shows one button beside the last one, which closes the view. */
function showControls(name: string): void {
  for (const control of ["OpenBrowserButton", "ChooseAgain"]) {
    part(control)?.toggleAttribute("hidden", control !== name);
  }
}

function showTexts({ title, message, details, shortcut = "" }: Outcome): void {
  setViewText(part("ApprovalTitle"), title);
  setViewText(part("ApprovalMessage"), message);
  setViewText(part("ShortcutValue"), shortcut);
  part("Shortcut")?.toggleAttribute("hidden", !shortcut);
  showDetails(details);
  document.querySelector(".entranceSheet")!.ariaBusy = null;
  markPageReady();
}
