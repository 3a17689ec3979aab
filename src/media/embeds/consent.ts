/**
 * Which players may load here. Nothing of a provider does before somebody has said yes: an account's answers lie in its settings,
 * those of a collection's signed-in visitor with the server. Every change reaches all rows as `widgetConsentEvent`.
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

/** With `reset`, no player may stay. Otherwise the state is what holds now for pages of the context. */
export interface WidgetConsentChange {
  reset?: true;
  context?: WidgetContext;
  state?: WidgetConsentState;
}

/** The account and the view to which a question or a row belongs. */
export interface WidgetContext {
  readonly url: string;
  readonly hash: string;
  readonly layout: string;
  /** The signed-in visitor of a collection, or "" */
  readonly viewer: string;
  /** False once the page shows another account, or players were turned off */
  isCurrent(): boolean;
}

/** Grows whenever nothing that was built before may stay. */
let generation = 0;
/** Questions and answers go to the server one after the other. */
let lastInTurn: Promise<unknown> = Promise.resolve();

function viewer(): string {
  return account.user?.hash || "";
}

/** Whether a value of the setting lets players show. Until somebody decides, only an encrypted account goes without them. */
export function allowsMedia(setting: unknown): boolean {
  return isOn(setting) || ((setting ?? null) === null && !account.key_check);
}

/** Turned off, players are off at once. Turned on, they wait for the server, which begins with new questions. */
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

/** What the open account has chosen. */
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

/** Somebody who isn't signed in sees what a collection shows. */
function visitorConsent(): WidgetConsentState {
  const choices = Object.fromEntries(WIDGET_PROVIDER_KEYS.map((key) => [key, "allow"] as const));
  return { visitor: true, enabled: true, epoch: "visitor", choices };
}

/** The account and the view that the page shows now. */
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

/** Has the page follow a state. An account's own lies in its settings already. */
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
  const changes = { sync: "mediaEmbedConsent", takesEvents: true } as const;
  const answer =
    post.action === "read"
      ? await callProcedure("mediaEmbedConsent", post, { ofAccount: true })
      : await callProcedure("mediaEmbedConsent", { ...post, sync: () => account.sync }, changes);
  requireCurrent(context);
  if (context.layout === "public" && answer.widget_viewer !== context.viewer) {
    throw new Error("Somebody else has signed in since.");
  }
  if (!answer.mediaEmbedConsent) throw new Error("Widget preference was not confirmed.");
  return answer.mediaEmbedConsent.visitor ? visitorConsent() : answer.mediaEmbedConsent;
}

/** Finds out what holds for a context, and tells all rows. */
export function loadWidgetConsent(context: WidgetContext): Promise<WidgetConsentState> {
  return inTurn(async () => {
    requireCurrent(context);
    if (!isPublicPage()) return apply(context, readWidgetConsent());
    if (!account.user) return apply(context, visitorConsent());
    return apply(context, await ask(context, { action: "read" }));
  });
}

/** Stores one choice, made under the epoch of `state`, and tells all rows what holds now. */
export function setProviderConsent(
  context: WidgetContext,
  { epoch }: Pick<WidgetConsentState, "epoch">,
  action: ConsentAction,
  provider: string,
): Promise<WidgetConsentState> {
  const post = { action, provider: provider as ProviderKey, epoch };
  return inTurn(async () => apply(context, await ask(context, post)));
}

/** Turns all players on or off. Off, they are gone at once; when the server refuses that, they may come back. */
export async function setMediaEmbedsEnabled(value: 0 | 1): Promise<WidgetConsentState> {
  const saved = saveSetting("mediaEmbed", value);
  void sendSettings();
  if (!(await saved)) throw new Error("Widget preference was not confirmed.");
  return readWidgetConsent();
}

/** Tells the rows of what changes elsewhere: in another window, or wherever this one turns players on and off. */
export function followWidgetConsent(visit: AbortSignal): void {
  // Off is off in the same moment, whoever listens besides.
  followSetting("mediaEmbed", () => isMediaOn() || endAll(), visit);
  // An encrypted account wants to be asked first.
  onAccountChange("encryption", () => isMediaOn() || endAll(), visit);
  onAccountChange(
    "settings",
    ({ isSaved, name }, isOwn) => {
      // Whoever has made a choice here tells of it.
      if (name !== "mediaEmbed" && (name !== "mediaEmbedConsent" || isOwn)) return;
      if (isSaved && isMediaOn()) apply(currentWidgetContext(), readWidgetConsent());
    },
    visit,
  );
  visit.addEventListener("abort", endAll, { once: true });
}
