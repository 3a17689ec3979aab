/**
 * What the sheet of the accounts page shows in place of the accounts: that a login waits for the browser, that an approval
 * was given, or why it wasn't. The styles go by a class of the root element.
 */
import { markPageReady } from "../../../core/routing/index.ts";
import { setViewText } from "../entrance-frame/index.ts";

const CLASSES = {
  /** An account has to be chosen for an approval. */
  choosing: "extension-auth-select",
  /** The desktop application, or this browser, waits for an approval from elsewhere. */
  waiting: "extension-auth-preflight",
  approved: "extension-auth-approved",
  error: "extension-auth-error",
} as const;
export type EntranceState = keyof typeof CLASSES;

export interface Outcome {
  title: string;
  message: string;
  /** What exactly went wrong. */
  details?: string;
  /** The shortcut that opens the desktop application. */
  shortcut?: string;
  /** Choosing an account once more may help. */
  mayChooseAgain?: boolean;
}

function part(name: string): HTMLElement | null {
  return document.querySelector(`.extensionAuth${name}`);
}

export function isEntranceState(state: EntranceState): boolean {
  return document.documentElement.classList.contains(CLASSES[state]);
}

/** Enters a state; without one, the sheet shows its accounts and forms. */
export function setEntranceState(state?: EntranceState): void {
  const { classList } = document.documentElement;
  classList.remove(...Object.values(CLASSES));
  if (state) classList.add(CLASSES[state]);
}

/** Shows what an account is chosen for, above the list of accounts. */
export function showChoice(choice: { eyebrow: string; prompt: string; action: string }): void {
  setEntranceState("choosing");
  setViewText(part("SelectEyebrow"), choice.eyebrow);
  setViewText(part("SelectText"), choice.prompt);
  setViewText(part("SelectActionText"), choice.action);
  part("SelectPrompt")?.removeAttribute("hidden");
}

/** Shows a line under the message of the view. */
export function showDetails(text = ""): void {
  const details = part("ApprovalDetails");
  setViewText(details, text);
  details?.classList.toggle("active", text !== "");
}

/** Shows that a login waits; `open` is the control that leads to the browser. */
export function showWaiting({ title, message, open }: { title: string; message: string; open: string }): void {
  setEntranceState("waiting");
  showTexts({ title, message });
  setViewText(part("OpenBrowserButton"), open);
  showControls("OpenBrowserButton");
  setViewText(part("CloseTab"), "[[Cancel =b4995d]]");
  part("OpenBrowserButton")?.focus();
}

/** Shows how an approval ended. */
export function showApprovalOutcome(kind: "approved" | "error", outcome: Outcome): void {
  setEntranceState(kind);
  showTexts(outcome);
  setViewText(part("CloseTab"), "[[Close tab =d6a176]]");
  showControls(outcome.mayChooseAgain ? "ChooseAgain" : "");
  part("ApprovalTitle")?.focus();
}

/** Shows one control beside the last one, which closes the view. */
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
