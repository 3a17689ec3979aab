/** Which providers' players may be loaded. Users decide once for each provider. */
import { type Answers, answers } from "./answer.ts";
import { oneOf, onOff, optional, text } from "./fields.ts";
import { writes } from "./procedure.ts";

/** All providers, in the order in which they are tried for an address */
export const WIDGET_PROVIDER_KEYS = [
  "youtube",
  "vimeo",
  "instagram",
  "reddit",
  "spotify",
  "twitch",
  "streamable",
  "codepen",
  "soundcloud",
  "twitter",
  "tiktok",
  "loom",
  "appleMusic",
  "applePodcasts",
  "figma",
  "directVideo",
  "hlsVideo",
  "dashVideo",
] as const;

export type WidgetChoice = "allow" | "deny";

/** The choices of an account, or of a collection's visitor */
export interface WidgetConsentState {
  /** Identifies the period in which the choices are valid. Turning players off and on starts a new one. */
  epoch: string;
  /** By provider. Missing entries mean that the user hasn't been asked. */
  choices: Readonly<Record<string, WidgetChoice>>;
  /** Providers without a choice are allowed, including ones that are added later */
  allowFuture?: boolean;
  /** The setting `mediaEmbed`, or null if the user hasn't decided yet */
  setting?: unknown;
  /** Whether players may be shown at all */
  enabled: boolean;
  /** The visitor isn't signed in */
  visitor?: true;
}

/** "read" changes nothing. "allowAll" also applies to providers that are added later. */
const CONSENT_ACTIONS = ["read", "allow", "allowAll", "deny"] as const;
export type ConsentAction = Exclude<(typeof CONSENT_ACTIONS)[number], "read">;

const consent: Answers<{ mediaEmbedConsent: WidgetConsentState }> = answers();

export const mediaConsent = {
  /** Turns all players on or off, and resets all choices. */
  mediaEmbed: writes(["owner"], { value: onOff }, consent),
  /** Saves a choice. Changes nothing if `epoch` is outdated. */
  mediaEmbedConsent: writes(
    ["owner", "visitor"],
    {
      action: oneOf(CONSENT_ACTIONS),
      provider: optional(oneOf(WIDGET_PROVIDER_KEYS)),
      epoch: optional(text(40)),
    },
    answers<{
      mediaEmbedConsent: WidgetConsentState;
      /** The account to which the choices belong: on the page of a collection, the visitor's own */
      widget_viewer: string;
    }>(),
  ),
};
