/** Interprets the branding settings of a public collection: its links, its corners and its QR code. */
import { isWebAddress } from "../../../shared/bookmarks/index.ts";
import type { QrOptions } from "../../core/qr-code/index.ts";
import { hexColorOr, readIntSetting } from "./setting-values.ts";

type Settings = Readonly<Record<string, unknown>>;

export interface BrandingLink {
  /** "" if the address is shown instead */
  label: string;
  url: string;
}

/** Row by row */
export const CORNERS = ["top-left", "top-right", "bottom-left", "bottom-right"] as const;
export type Corner = (typeof CORNERS)[number];

const QR_SIZE = { standard: 118, least: 72, most: 240 };
const QR_BACKGROUND = "#ffffff";
const QR_CODE = "#000000";

export function cornerOr(value: unknown, standard: Corner): Corner {
  return CORNERS.find((corner) => corner === value) ?? standard;
}

/** Both a label and an address may contain commas, so the last comma and space before "https://" separate them. */
const LABELED = /^(.*), +(https?:\/\/.*)$/i;
const ADDRESS = /^https?:\/\//i;

/** Parses links from a text with one per line: a label, a comma and the address, or only the address. */
export function readLinks(text: unknown): BrandingLink[] {
  return String(text ?? "")
    .split("\n")
    .map((line): BrandingLink => {
      const whole = line.trim();
      const [, label, url] = LABELED.exec(whole) ?? [];
      if (url !== undefined) return { label: label!.trim(), url };
      const comma = ADDRESS.test(whole) ? -1 : whole.indexOf(",");
      return { label: whole.slice(0, Math.max(comma, 0)).trim(), url: whole.slice(comma + 1).trim() };
    })
    .filter(({ url }) => url);
}

/** The text for `readLinks` */
export function writeLinks(links: readonly BrandingLink[]): string {
  return links.map(({ label, url }) => (label ? `${label}, ${url}` : url)).join("\n");
}

/** The links that visitors see, all with a name. Only web addresses are included. */
export function brandingLinks(text: unknown): BrandingLink[] {
  return readLinks(text)
    .filter(({ url }) => isWebAddress(url))
    .map(({ label, url }) => ({ label: label || url, url }));
}

export function clampPercent(value: unknown): number {
  return readIntSetting(value, 0, 0, 100);
}

/** The look of a collection's QR code. `size` is in pixels, the transparency in percent. */
export function brandingQrOptions(branding: Settings): QrOptions & { size: number; backgroundTransparency: number } {
  const { qrBackgroundTransparency: chosen, qrTransparent } = branding;
  // The older setting was a switch, so it was either 0 or 100 %.
  const wasSwitched = (chosen ?? "") === "" && [1, "1", true, "true"].includes(qrTransparent as string);
  const backgroundTransparency = wasSwitched ? 100 : clampPercent(chosen);
  return {
    size: readIntSetting(branding["qrSize"], QR_SIZE.standard, QR_SIZE.least, QR_SIZE.most),
    backgroundColor: hexColorOr(branding["qrBackgroundColor"], QR_BACKGROUND),
    codeColor: hexColorOr(branding["qrCodeColor"], QR_CODE),
    backgroundOpacity: (100 - backgroundTransparency) / 100,
    backgroundTransparency,
  };
}

/** The color behind a code, as CSS */
export function qrBackgroundCss(color: unknown, transparency: unknown): string {
  const number = Number.parseInt(hexColorOr(color, QR_BACKGROUND).slice(1), 16);
  return `rgba(${number >> 16},${(number >> 8) & 255},${number & 255},${(100 - clampPercent(transparency)) / 100})`;
}
