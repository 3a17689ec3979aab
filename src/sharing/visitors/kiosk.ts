/**
 * Kiosk mode: shows a public collection on a screen that anybody can touch. It hides what visitors shouldn't use. When
 * nobody is there, it dims the screen, shows an invitation, and returns to the start. A shortcut ends it, with a
 * password if one is set.
 */
import { type Answer, isYes } from "../../../shared/protocol/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { ignoreRelease, resetPublicCollectionView, updateNewItemInputs } from "../../lists/index.ts";
import { endPlayers, isPlayerInUse, onPlayerUse } from "../../media/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { account, isEditingLocked, isOn } from "../../server/state/index.ts";
import { brandingLogo } from "./branding.ts";
import { HeldKeys, UNLOCK_SHORTCUT } from "./kiosk-keys.ts";
import { readIntSetting } from "./setting-values.ts";

const ACTIVE = "kiosk-activated";
const DIMMED = "kiosk-dimmed";
const ATTRACTING = "kiosk-attract";

/** In seconds and percent */
const STANDARD = { dimAfter: 60, attractAfter: 300, dimLevel: 50 };
const MAX_DIM = 95;

const ACTIVITY = ["pointermove", "pointerdown", "keydown", "wheel", "touchstart"];

const timers = new Set<ReturnType<typeof setTimeout>>();

/** Whether the page should be locked. A choice made on this page overrides the saved setting. */
function isLocked(): boolean {
  return account.kiosk_locked ?? isOn(account.settings.kiosk["enabled"]);
}

function isActive(): boolean {
  return document.body.classList.contains(ACTIVE);
}

/** Applies the current kiosk settings. */
export function applyKioskSettings(): void {
  const { branding, kiosk } = account.settings;
  const isEnabled = isLocked();
  const wordmark = String(branding["wordmark"] || account.name);
  const message = String(kiosk["attractMessage"] ?? "");
  const classes = {
    "kiosk-enabled": isEnabled,
    "kiosk-white-label": isOn(kiosk["whiteLabel"]),
    "kiosk-no-search": isEnabled && isOn(kiosk["lockSearch"]),
    "kiosk-action-labels": isEnabled && isOn(kiosk["actionLabels"]),
    "kiosk-no-editing": isOn(kiosk["disableEditing"]),
  };
  for (const [name, isSet] of Object.entries(classes)) document.body.classList.toggle(name, isSet);
  const dimLevel = readIntSetting(kiosk["dimLevel"], STANDARD.dimLevel, 0, MAX_DIM);
  document.documentElement.style.setProperty("--kiosk-dim", String(dimLevel / 100));

  const attract = document.querySelector("#publicKioskAttract")!;
  const logo = attract.querySelector("img")!;
  logo.src = brandingLogo();
  logo.hidden = !brandingLogo();
  attract.querySelector("#publicKioskAttractWordmark")!.textContent = wordmark;
  attract.querySelector("#publicKioskAttractMessage")!.textContent = message;

  if (!isEnabled) endKiosk();
  else if (isActive()) startKioskTimers();
  followEditingLock();
  updateNewItemInputs();
}

/** Prevents changes of the collection's title and icon while editing is disabled, even by administrators. */
export function followEditingLock(header = document.querySelector<HTMLElement>(".collectionHeader")): void {
  if (header) header.inert = isEditingLocked();
}

/** Locks the page if the settings allow it. */
export function activateKiosk(): void {
  if (!isLocked()) return;
  document.body.classList.add(ACTIVE);
  returnToBeginning();
  applyKioskSettings();
}

/** Locks or unlocks only this page. The settings may stay open. */
export function setLockdown(isWanted: boolean): void {
  account.kiosk_locked = isWanted;
  applyKioskSettings();
  if (isWanted) activateKiosk();
}

/** Stops all players and closes all dialogs. The next visitor must not find a password that somebody has typed. */
function endVisit(): void {
  endPlayers();
  for (const cross of document.querySelectorAll<HTMLElement>(".promptWindowClose")) cross.click();
}

function returnToBeginning(): void {
  endVisit();
  resetPublicCollectionView();
}

function endKiosk(): void {
  clearKioskTimers();
  document.body.classList.remove(ACTIVE, DIMMED, ATTRACTING);
}

export function clearKioskTimers(): void {
  for (const timer of timers) clearTimeout(timer);
  timers.clear();
}

/** Restarts the timers for inactivity. They don't run while a visitor is watching something. */
export function startKioskTimers(): void {
  clearKioskTimers();
  if (!isActive() || isPlayerInUse()) return;
  const { attractAfter, attractEnabled, dimAfter, dimEnabled, idleReset } = account.settings.kiosk;
  const after = (seconds: number, action: () => void) => {
    if (seconds > 0) timers.add(setTimeout(action, seconds * 1000));
  };
  const { classList } = document.body;
  if (isOn(dimEnabled)) after(readIntSetting(dimAfter, STANDARD.dimAfter), () => classList.add(DIMMED));
  if (isOn(attractEnabled)) {
    after(readIntSetting(attractAfter, STANDARD.attractAfter), () => {
      endVisit();
      classList.add(ATTRACTING);
    });
  }
  after(readIntSetting(idleReset, 0), () => {
    returnToBeginning();
    startKioskTimers();
  });
}

/** Called for every activity. */
export function wakeKiosk(event?: Event): void {
  // Browsers repeat the pointer's position when something appears below it.
  const isStill = event instanceof PointerEvent && event.type === "pointermove" && !event.movementX && !event.movementY;
  if (!isActive() || isStill) return;
  // On a touchscreen, the click reaches what was below the invitation.
  if (event?.type === "pointerdown" && document.body.classList.contains(ATTRACTING)) ignoreRelease();
  document.body.classList.remove(DIMMED, ATTRACTING);
  startKioskTimers();
}

/** Watches for activity until the page is closed. */
export function bindKiosk(visit: AbortSignal): void {
  for (const type of ACTIVITY) {
    document.addEventListener(type, wakeKiosk, { capture: true, passive: true, signal: visit });
  }
  onPlayerUse(() => wakeKiosk(), visit);
  visit.addEventListener("abort", clearKioskTimers);

  const keys = new HeldKeys();
  window.addEventListener(
    "keydown",
    (event) => {
      keys.press(event);
      if (!isActive() || event.repeat || !keys.match(String(account.settings.kiosk["shortcut"] || UNLOCK_SHORTCUT)))
        return;
      event.preventDefault();
      unlock();
    },
    { signal: visit },
  );
  window.addEventListener("keyup", (event) => keys.release(event), { signal: visit });
  window.addEventListener(
    "blur",
    () => {
      keys.forget();
      // The focus has moved into a player's frame. That is the only sign of activity there.
      if (document.activeElement instanceof HTMLIFrameElement) wakeKiosk();
    },
    { signal: visit },
  );
}

function unlock(): void {
  if (!isYes(account.settings.kiosk["passwordSet"])) {
    setLockdown(false);
    openPublicSettings();
    return;
  }
  if (document.querySelector(".promptWindowBackDrop")) return;
  const title = lang("[[Unlock =kiounl]]");
  q("body").prompt(lang("[[Enter the unlock password. =kio022]]"), {
    title,
    type: "password",
    buttons: [
      [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
      [
        title,
        async (dialog) => {
          const answer = await checkPassword(String(dialog.val));
          if (isYes(answer?.success)) {
            dialog.close();
            setLockdown(false);
            openPublicSettings();
          } else {
            const text = answer
              ? answer.failure || "[[This is not the right password. =mgpwrg]]"
              : "[[The password could not be checked. Please try again. =mgpwfl]]";
            dialog.textInput?.smartFocus().info(lang(text));
          }
        },
        "submit",
      ],
    ],
  });
}

/** The server's answer to a password, or nothing if there was none */
async function checkPassword(password: string): Promise<Answer | undefined> {
  return callProcedure("web_feed_kiosk_unlock", { password }, { ofAccount: true }).catch(() => undefined);
}

/** Opens the settings after an administrator has unlocked the page. */
export function openPublicSettings(): void {
  if (!isYes(account.web_feed_admin) || account.settingsOpen) return;
  // The delay makes this count as a key press, like the shortcut.
  setTimeout(() => document.querySelector<HTMLElement>("#settings:not([hidden])")?.click());
}
