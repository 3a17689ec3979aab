/**
 * Decides which players may be loaded. No provider is contacted before the user has agreed. An account's choices are in
 * its settings; the server stores those of signed-in visitors of a collection. Every change is announced to all rows
 * with `widgetConsentEvent`.
 */
import {
  type ConsentAction,
  WIDGET_PROVIDER_KEYS,
  type WidgetChoice,
  type WidgetConsentState,
} from "../../../shared/protocol/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import {
  account,
  confirmedValue,
  followSetting,
  isOn,
  isPublicPage,
  onAccountChange,
  saveSetting,
  sendSettings,
  settingValue,
} from "../../server/state/index.ts";

export const widgetConsentEvent = "dovenix-widget-consent";

/** With `reset`, all players must be removed. Otherwise, `state` now applies to pages of this context. */
export interface WidgetConsentChange {
  reset?: true;
  context?: WidgetContext;
  state?: WidgetConsentState;
}

/** The account and the view that a question or a row belongs to */
export interface WidgetContext {
  readonly url: string;
  readonly hash: string;
  readonly layout: string;
  /** The signed-in visitor of a collection, or "" */
  readonly viewer: string;
  /** False once the page shows another account or players have been turned off */
  isCurrent(): boolean;
}

/** Increases whenever all existing players have to be removed */
let generation = 0;
/** Requests to the server are sent one after the other. */
let lastInTurn: Promise<unknown> = Promise.resolve();

function viewer(): string {
  return account.user?.hash || "";
}

/**
 * Whether this value of the setting allows players. Until the user decides, they are only off in encrypted accounts.
 */
export function allowsMedia(setting: unknown): boolean {
  return isOn(setting) || ((setting ?? null) === null && !account.key_check);
}

/** Turning players off takes effect immediately. Turning them on waits for the server, which resets the choices. */
export function isMediaOn(): boolean {
  return allowsMedia(settingValue("mediaEmbed")) && allowsMedia(confirmedValue("mediaEmbed"));
}

function storedConsent(): { epoch?: unknown; choices?: Record<string, unknown>; allowFuture?: unknown } | null {
  const stored = settingValue("mediaEmbedConsent");
  if (typeof stored !== "string") return null;
  try {
    return JSON.parse(stored);
  } catch (error) {
    console.warn("The stored choices for players can't be read.", error);
    return null;
  }
}

/** The choices of the open account */
export function readWidgetConsent(): WidgetConsentState {
  const stored = storedConsent();
  const setting = settingValue("mediaEmbed") ?? null;
  const enabled = isMediaOn();
  if (typeof stored?.epoch !== "string") return { epoch: "0", choices: {}, allowFuture: false, setting, enabled };
  const allowFuture = stored.allowFuture === true;
  const choices: Record<string, WidgetChoice> = {};
  for (const key of WIDGET_PROVIDER_KEYS) {
    const choice = stored.choices?.[key];
    if (choice === "allow" || choice === "deny") choices[key] = choice;
    else if (allowFuture) choices[key] = "allow";
  }
  return { epoch: stored.epoch, choices, allowFuture, setting, enabled };
}

/** Visitors who aren't signed in see what the collection allows. */
function visitorConsent(): WidgetConsentState {
  const choices = Object.fromEntries(WIDGET_PROVIDER_KEYS.map((key) => [key, "allow"] as const));
  return { visitor: true, enabled: true, epoch: "visitor", choices };
}

/** The account and the view that the page currently shows */
export function currentWidgetContext(): WidgetContext {
  const now = () => JSON.stringify([generation, account.url(), account.hash, account.layout, viewer()]);
  const made = now();
  return {
    url: account.url(),
    hash: account.hash,
    layout: account.layout,
    viewer: viewer(),
    isCurrent: () => !account.unloading && now() === made,
  };
}

function announce(detail: WidgetConsentChange): void {
  window.dispatchEvent(new CustomEvent(widgetConsentEvent, { detail }));
}

function endAll(): void {
  generation++;
  announce({ reset: true });
}

function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const result = lastInTurn.then(work, work);
  lastInTurn = result.catch(() => {});
  return result;
}

function requireCurrent(context: WidgetContext): void {
  if (!context.isCurrent()) throw new Error("Widget account changed.");
}

/** Applies a state to the page. For an account, the settings already contain it. */
function apply(context: WidgetContext, state: WidgetConsentState): WidgetConsentState {
  if (!context.isCurrent()) return state;
  if (context.layout === "public" && context.viewer) {
    const denied = WIDGET_PROVIDER_KEYS.filter((key) => state.choices[key] === "deny");
    account.widgetPolicy = { viewer: context.viewer, enabled: state.enabled, denied };
  }
  announce({ context, state });
  return state;
}

type ConsentPost = { action: "read" } | { action: ConsentAction; provider: ProviderKey; epoch: string };
type ProviderKey = (typeof WIDGET_PROVIDER_KEYS)[number];

async function ask(context: WidgetContext, post: ConsentPost): Promise<WidgetConsentState> {
  requireCurrent(context);
  const changes = { sync: "mediaEmbedConsent", appliesEvents: true } as const;
  const answer =
    post.action === "read"
      ? await callProcedure("mediaEmbedConsent", post, { ofAccount: true })
      : await callProcedure("mediaEmbedConsent", { ...post, sync: () => account.sync }, changes);
  requireCurrent(context);
  if (context.layout === "public" && answer.widget_viewer !== context.viewer) {
    throw new Error("Another account has been signed in since.");
  }
  if (!answer.mediaEmbedConsent) throw new Error("Widget preference was not confirmed.");
  return answer.mediaEmbedConsent.visitor ? visitorConsent() : answer.mediaEmbedConsent;
}

/** Loads the state for a context and announces it to all rows. */
export function loadWidgetConsent(context: WidgetContext): Promise<WidgetConsentState> {
  return inTurn(async () => {
    requireCurrent(context);
    if (!isPublicPage()) return apply(context, readWidgetConsent());
    if (!account.user) return apply(context, visitorConsent());
    return apply(context, await ask(context, { action: "read" }));
  });
}

/** Stores a choice made under the epoch of `state`, and announces the new state to all rows. */
export function setProviderConsent(
  context: WidgetContext,
  { epoch }: Pick<WidgetConsentState, "epoch">,
  action: ConsentAction,
  provider: string,
): Promise<WidgetConsentState> {
  const post = { action, provider: provider as ProviderKey, epoch };
  return inTurn(async () => apply(context, await ask(context, post)));
}

/**
 * Turns all players on or off. Turning them off removes them immediately; if the server refuses, they may be shown
 * again.
 */
export async function setMediaEmbedsEnabled(value: 0 | 1): Promise<WidgetConsentState> {
  const saved = saveSetting("mediaEmbed", value);
  void sendSettings();
  if (!(await saved)) throw new Error("Widget preference was not confirmed.");
  return readWidgetConsent();
}

/** Announces changes made elsewhere to the rows: in other windows, or by turning players on and off in this one. */
export function followWidgetConsent(visit: AbortSignal): void {
  // Switching media off takes effect immediately, independent of other listeners.
  followSetting("mediaEmbed", () => isMediaOn() || endAll(), visit);
  // In an encrypted account, players are off until the user allows them.
  onAccountChange("encryption", () => isMediaOn() || endAll(), visit);
  onAccountChange(
    "settings",
    ({ isSaved, name }, isOwn) => {
      // The code that changes the consent in this page announces it itself.
      if (name !== "mediaEmbed" && (name !== "mediaEmbedConsent" || isOwn)) return;
      if (isSaved && isMediaOn()) apply(currentWidgetContext(), readWidgetConsent());
    },
    visit,
  );
  visit.addEventListener("abort", endAll, { once: true });
}
