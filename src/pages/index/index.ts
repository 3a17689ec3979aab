/**
 * The manager page, at "/" and an account's hash: loads the account into `AppState` and shows its sheet, or says why
 * that isn't possible. An account has nothing on its sheet yet but its name.
 */
import { forward, routeInPlace } from "../../core/router.ts";
import { chooseLanguageRecord, setLanguage } from "../../core/translations.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { AppState } from "../../server/app-state.ts";
import { callProcedure, ProcedureError } from "../../server/call.ts";
import type { AccountSettings, LoadAnswer } from "../../server/procedures.ts";
import { forgetLastAccount, rememberAccount } from "../accounts/last-account/index.ts";

/** Why an account doesn't open; the markup has a sheet for each. */
type FailureReason = "unreachable" | "failed" | "signedOut";

/** The route's action. */
export function index(): void {
  installDesktopShell();
  const left = new AbortController();
  // The header stays in view until it can be unpinned.
  document.body.classList.add("header-pinned");
  const leave = () => {
    left.abort();
    document.body.classList.remove("header-pinned");
  };
  document.body.addEventListener("unload", leave, { once: true });

  bindAccountMenu(left.signal);
  for (const control of document.querySelectorAll(".accountChange")) control.addEventListener("click", switchAccount);
  for (const control of document.querySelectorAll(".retryLoad")) {
    control.addEventListener("click", () => void load(left.signal));
  }
  void load(left.signal);
}

async function load(left: AbortSignal): Promise<void> {
  const page = document.querySelector("#bookmarkManagerScrollViewport")!;
  for (const sheet of page.querySelectorAll<HTMLElement>(".menuList")) sheet.hidden = true;
  page.ariaBusy = "true";

  const answer = await callProcedure("load", {}).catch(
    (error: unknown): FailureReason =>
      error instanceof ProcedureError && error.status === 0 ? "unreachable" : "failed",
  );
  if (left.aborted) return;
  const account = typeof answer === "object" && answer.success === "true" && "hash" in answer ? answer : undefined;
  await showLanguage(account?.settings);
  if (left.aborted) return;

  page.ariaBusy = null;
  if (account) showAccount(account);
  else if (typeof answer === "string") showFailure(answer);
  else if ("not_found" in answer) routeInPlace("/error/collection404");
  else showFailure(answer.redirect_to_login ? "signedOut" : "failed");
}

/**
 * The screen's texts arrive untranslated, because only the account says for certain in which language to show them.
 * They are English when that language can't be loaded.
 */
async function showLanguage(settings?: AccountSettings): Promise<void> {
  const keep = { writeLocal: !!settings, writeCookie: !!settings };
  try {
    await setLanguage(chooseLanguageRecord(settings).record, { ...keep, applyDom: true });
  } catch (error) {
    reportError(error);
    await setLanguage(undefined, { writeLocal: false, writeCookie: false, applyDom: true });
  }
}

function showAccount(answer: LoadAnswer): void {
  const { hash, name, email, icon, layout, stack, settings, key_check, ete_index, sync } = answer;
  const account = { hash, name, email, icon, layout, stack, settings, key_check, ete_index, sync };
  Object.assign(AppState.bookmarks, account, { loaded: true });
  rememberAccount(hash);
  document.querySelector(".accountName")!.textContent = name;
  document.querySelector<HTMLElement>("#account")!.hidden = false;
}

function showFailure(reason: FailureReason): void {
  const sheet = document.querySelector<HTMLElement>(`.loadFailure[data-reason="${reason}"]`)!;
  sheet.hidden = false;
  sheet.querySelector<HTMLElement>(".primary")!.focus();
}

function switchAccount(): void {
  forgetLastAccount();
  forward("/accounts");
}

/** The menu beside the account's name: any click closes it, and so does Escape, which leads back to its toggle. */
function bindAccountMenu(left: AbortSignal): void {
  const toggle = document.querySelector<HTMLElement>(".accountActionsToggle")!;
  const isOpen = () => toggle.ariaExpanded === "true";
  document.addEventListener(
    "click",
    ({ target }) => {
      toggle.ariaExpanded = String(toggle.contains(target as Node) && !isOpen());
    },
    { signal: left },
  );
  document.querySelector("#accountBox")!.addEventListener("keydown", (event) => {
    if ((event as KeyboardEvent).key !== "Escape" || !isOpen()) return;
    toggle.ariaExpanded = "false";
    toggle.focus();
  });
}
