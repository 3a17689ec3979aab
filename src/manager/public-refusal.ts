/**
 * The dialog shown if a public collection can't be opened: asks for its password, says that it is turned off, or offers
 * to request access.
 */
import { isYes, type LoadRefusal } from "../../shared/protocol/index.ts";
import type { InterstitialAction, InterstitialDialogOptions } from "../core/interstitial-dialog/index.ts";
import { forward } from "../core/routing/index.ts";
import { lang } from "../core/texts/index.ts";
import { callProcedure, SessionStore } from "../server/requests/index.ts";

/** Shows the dialog for a refusal. Resolves with false if there is none for it. `retry` loads the collection again. */
export async function showPublicRefusal(refusal: LoadRefusal, retry: () => void, visit: AbortSignal): Promise<boolean> {
  const options = isYes(refusal.password_required)
    ? passwordDialog(retry, visit)
    : isYes(refusal.disabled)
      ? disabledDialog()
      : isYes(refusal.access_restricted)
        ? accessDialog(refusal)
        : undefined;
  if (!options) return false;
  const { InterstitialDialog } = await import("../core/interstitial-dialog/index.ts");
  const dialog = await InterstitialDialog.open({ ...options, publicHeader: true, closeable: false });
  // The dialog is part of the body, which isn't replaced by the next screen.
  if (visit.aborted) dialog.close("left");
  else visit.addEventListener("abort", () => dialog.close("left"), { once: true });
  if (isYes(refusal.access_restricted)) {
    onceAllowed(visit, () => {
      dialog.close("allowed");
      retry();
    });
  }
  return true;
}

/**
 * The user returns to this window after access has been granted, so check then whether the collection can be opened.
 */
function onceAllowed(visit: AbortSignal, open: () => void): void {
  const opened = new AbortController();
  const look = async () => {
    const answer = await callProcedure("load", { from_extension: 1 }, { ofAccount: true }).catch(() => undefined);
    if (!answer || isYes((answer as LoadRefusal).access_restricted) || visit.aborted || opened.signal.aborted) return;
    opened.abort();
    open();
  };
  window.addEventListener("focus", () => void look(), { signal: AbortSignal.any([visit, opened.signal]) });
}

function homeAction(className: string): InterstitialAction {
  return { label: lang("[[Go to Dovenix =mgphom]]"), className, onClick: () => forward("/accounts") };
}

function passwordDialog(retry: () => void, visit: AbortSignal): InterstitialDialogOptions {
  const submit: InterstitialAction["onClick"] = async (dialog) => {
    const fields = { password: dialog.getValue() };
    const answer = await callProcedure("web_feed_password", fields, { ofAccount: true }).catch(() => undefined);
    if (visit.aborted) return;
    if (isYes(answer?.success) && SessionStore.isBlocked()) {
      dialog.setError(
        lang("[[Your browser blocks all cookies. Please allow them for this page and try again. =ckblkd]]"),
      );
    } else if (isYes(answer?.success)) {
      dialog.close("password");
      retry();
    } else if (answer) dialog.setError(lang(answer.failure || "[[This is not the right password. =mgpwrg]]"));
    else dialog.setError(lang("[[The password could not be checked. Please try again. =mgpwfl]]"));
  };
  return {
    className: "publicPasswordInterstitial",
    eyebrow: lang("[[Public collection =mgpcol]]"),
    title: lang("[[Password required =mgpwrq]]"),
    message: lang("[[This Collection requires a password before it can be viewed. =paf8k2k]]"),
    detail: lang("[[Ask the author of the Collection for it. =mgpwas]]"),
    field: { type: "password", label: lang("[[Password =x5515i]]"), name: "password" },
    actions: [
      { label: lang("[[View Collection =mgpwgo]]"), className: "primary", close: false, onClick: submit },
      homeAction("secondary"),
    ],
  };
}

function disabledDialog(): InterstitialDialogOptions {
  return {
    eyebrow: lang("[[Unavailable public Collection =pai1t8k]]"),
    title: lang("[[This Collection is closed =mgpdis]]"),
    message: lang("[[The Collection you're currently trying to visit has been disabled by the author. =paj5q4k]]"),
    detail: lang("[[It may open again later. =mgpdit]]"),
    actions: [homeAction("primary")],
  };
}

function accessDialog(refusal: LoadRefusal): InterstitialDialogOptions {
  const read = isYes(refusal.request_read);
  const write = isYes(refusal.request_write);
  const ask = (role: "read" | "write", label: string, className: string): InterstitialAction => ({
    label: lang(label),
    className,
    close: false,
    // The dialog stays open, because there is nothing behind it.
    onClick: async () => {
      const { requestAccess } = await import("../sharing/visitors/index.ts");
      await requestAccess(role, isYes(refusal.login_required) || isYes(refusal.account_required));
    },
  });
  const actions: InterstitialAction[] = [];
  if (read) actions.push(ask("read", write ? "[[Request Read =d24j5mh]]" : "[[Request access =mgpacc]]", "primary"));
  if (write) {
    const label = read ? "[[Request Write =mgpwri]]" : "[[Request =paor4qk]]";
    actions.push(ask("write", label, read ? "secondary" : "primary"));
  }
  return {
    eyebrow: lang("[[Public collection =mgpcol]]"),
    title: lang("[[This Collection is restricted =mgpres]]"),
    message: lang(
      isYes(refusal.account_required)
        ? "[[You need a Dovenix account to see it. =mgpnac]]"
        : isYes(refusal.login_required)
          ? "[[Log in to see whether you have access. =mgplog]]"
          : "[[Your account does not have access. =mgpnot]]",
    ),
    detail: read || write ? lang("[[Its author decides who can read it or add to it. =mgpaut]]") : "",
    actions: [...actions, homeAction(actions.length ? "secondary" : "primary")],
  };
}
