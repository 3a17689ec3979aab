/** What the branding settings of a public collection say: its links, its corners and its QR code. */
import { isWebAddress } from "../../../shared/bookmarks/index.ts";
import type { QrOptions } from "../../core/qr-code/index.ts";
import { hexColorOr, readIntSetting } from "./setting-values.ts";

type Settings = Readonly<Record<string, unknown>>;

export interface BrandingLink {
  /** "" for one that is called as its address. */
  label: string;
  url: string;
}

/** By rows. */
export const CORNERS = ["top-left", "top-right", "bottom-left", "bottom-right"] as const;
export type Corner = (typeof CORNERS)[number];

const QR_SIZE = { standard: 118, least: 72, most: 240 };
const QR_BACKGROUND = "#ffffff";
const QR_CODE = "#000000";

export function cornerOr(value: unknown, standard: Corner): Corner {
  return CORNERS.find((corner) => corner === value) ?? standard;
}

/** A label may hold commas, and an address, too: the last comma and blank before "https://" lie between them. */
const LABELED = /^(.*), +(https?:\/\/.*)$/i;
const ADDRESS = /^https?:\/\//i;

/** The links of a text with one on each line: its label, a comma and its address, or the address alone. */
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

/** The text that `readLinks` reads. */
export function writeLinks(links: readonly BrandingLink[]): string {
  return links.map(({ label, url }) => (label ? `${label}, ${url}` : url)).join("\n");
}

/** The links that visitors see, each with a name: web addresses alone. */
export function brandingLinks(text: unknown): BrandingLink[] {
  return readLinks(text)
    .filter(({ url }) => isWebAddress(url))
    .map(({ label, url }) => ({ label: label || url, url }));
}

export function clampPercent(value: unknown): number {
  return readIntSetting(value, 0, 0, 100);
}

/** How a collection's QR code is drawn. `size` is in pixels, the transparency in percent. */
export function brandingQrOptions(branding: Settings): QrOptions & { size: number; backgroundTransparency: number } {
  const { qrBackgroundTransparency: chosen, qrTransparent } = branding;
  // An older switch knew nothing in between.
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

/** The colour behind a code, as CSS has it. */
export function qrBackgroundCss(color: unknown, transparency: unknown): string {
  const number = Number.parseInt(hexColorOr(color, QR_BACKGROUND).slice(1), 16);
  return `rgba(${number >> 16},${(number >> 8) & 255},${number & 255},${(100 - clampPercent(transparency)) / 100})`;
}
