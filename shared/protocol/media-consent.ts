/** Whose players may load where their films were saved: one choice for each provider, which their people make once. */
import { type Answers, answers } from "./answer.ts";
import { oneOf, onOff, optional, text } from "./fields.ts";
import { writes } from "./procedure.ts";

/** All providers, in the order in which an address is tried with them. */
export const WIDGET_PROVIDER_KEYS = [
  ...["youtube", "vimeo", "instagram", "reddit", "spotify", "twitch", "streamable", "codepen", "soundcloud"],
  ...["twitter", "tiktok", "loom", "appleMusic", "applePodcasts", "figma", "directVideo", "hlsVideo", "dashVideo"],
] as const;

export type WidgetChoice = "allow" | "deny";

/** What an account, or the visitor of a collection, has chosen. */
export interface WidgetConsentState {
  /** Each choice belongs to the epoch in which it was made: turning the players off and on begins a new one. */
  epoch: string;
  /** By provider. Whoever has no entry hasn't been asked about. */
  choices: Readonly<Record<string, WidgetChoice>>;
  /** Everybody without a choice is allowed, also those who come later. */
  allowFuture?: boolean;
  /** The setting `mediaEmbed`; null until somebody decides. */
  setting?: unknown;
  /** Whether players may show at all. */
  enabled: boolean;
  /** Of somebody who isn't signed in. */
  visitor?: true;
}

/** "read" changes nothing, and "allowAll" also holds for providers that come later. */
export const CONSENT_ACTIONS = ["read", "allow", "allowAll", "deny"] as const;
export type ConsentAction = Exclude<(typeof CONSENT_ACTIONS)[number], "read">;

const consent: Answers<{ mediaEmbedConsent: WidgetConsentState }> = answers();

export const mediaConsent = {
  /** The switch for all players. It also takes back every choice. */
  mediaEmbed: writes(["owner"], { value: onOff }, consent),
  /** One choice. With an `epoch` that is over it changes nothing. */
  mediaEmbedConsent: writes(
    ["owner", "visitor"],
    {
      action: oneOf(CONSENT_ACTIONS),
      provider: optional(oneOf(WIDGET_PROVIDER_KEYS)),
      epoch: optional(text(40)),
    },
    answers<{
      mediaEmbedConsent: WidgetConsentState;
      /** The account that has answered: the visitor's own, on a collection's page. */
      widget_viewer: string;
    }>(),
  ),
};
