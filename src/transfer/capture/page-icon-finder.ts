/**
 * Finds the best icon for a captured page among the pictures that the page names. The search has stages: the browser
 * extension can start it where it may load pictures itself, and the manager page can continue. A finder is for a single
 * search.
 */
import { MAX_IMAGE_SOURCE_BYTES, optimizeUploadIcon } from "../../core/images/index.ts";

export interface IconCandidate {
  /** An address, which may start with "//", or the picture itself as a data URL */
  icon: string;
  /** "tab-data" is the icon of the browser tab; "twitter-tag" and "og-tag" are pictures for social media. */
  source?: string;
  /** As declared, and as measured once the picture has loaded */
  width?: number;
  height?: number;
  verifiedWidth?: number;
  verifiedHeight?: number;
  /** Higher is better. */
  score?: number;
  score_modifier?: number;
  /** 1 if the picture couldn't be loaded */
  failures?: 0 | 1;
  /** `icon` contains the picture itself. */
  isInline?: boolean;
}

export interface IconSearchResult {
  icon: IconCandidate;
  success: true;
}

/** The state of a search, for continuing it with another finder */
export interface IconSearchPassoff {
  iconList: IconCandidate[];
  success: true;
  passoff: true;
  arrHostsWithErrors: string[];
}

/**
 * The stages: pictures that are already loaded, those that can be loaded from their own address, those that the account
 * server loads, and the final choice, which ends the search
 */
export type IconSearchMode = "inline" | "fetch" | "proxy" | "tab";

export interface PageIconFinderOptions {
  allowServerProxy?: boolean;
  /** Resolves with a data URL, or "". */
  fetchProxyIcon?(address: string): Promise<string>;
}

export interface ImageSize {
  width: number;
  height: number;
  failed?: true;
  timeout?: true;
}

const SOCIAL_CARDS: ReadonlySet<unknown> = new Set(["twitter-tag", "og-tag"]);
const MAX_FETCHES = 5;
const MAX_PROXIED = 2;
/** In milliseconds */
const FETCH_LIMIT = 2000;
const LOAD_LIMIT = 3000;
const PAUSE = 250;

const isPicture = (text: string) => /^data:image\//i.test(text);
const isOpenPicture = ({ isInline, source }: IconCandidate) => isInline && !SOCIAL_CARDS.has(source);
const isAddress = ({ isInline, source }: IconCandidate) => !isInline && !SOCIAL_CARDS.has(source);

export class PageIconFinder {
  iconList: IconCandidate[] = [];
  /** Nothing more is loaded from these hosts. */
  arrHostsWithErrors: string[] = [];
  readonly allowServerProxy: boolean;
  readonly fetchProxyIcon: PageIconFinderOptions["fetchProxyIcon"];
  readonly desiredSize = 128;
  readonly acceptableMinSize = 85;
  readonly acceptableMaxSize = 256;

  constructor(
    start: readonly IconCandidate[] | IconSearchPassoff = [],
    { allowServerProxy, fetchProxyIcon }: PageIconFinderOptions = {},
  ) {
    this.allowServerProxy = allowServerProxy === true;
    this.fetchProxyIcon = fetchProxyIcon;
    if ("passoff" in start) this.continue(start);
    else this.iconList = start.map((candidate) => ({ ...candidate, failures: 0 }));
    const ofTab = this.iconList.find(({ source }) => source === "tab-data");
    if (ofTab && ofTab.score === undefined) this.scoreIcon(ofTab);
  }

  /** Continues the search of another finder. */
  continue({ arrHostsWithErrors, iconList, passoff }: IconSearchPassoff): void {
    if (!passoff) throw new Error("objPassoff.passoff is required");
    this.iconList = iconList;
    this.arrHostsWithErrors = arrHostsWithErrors;
  }

  passoff(): IconSearchPassoff {
    return { iconList: this.iconList, success: true, passoff: true, arrHostsWithErrors: this.arrHostsWithErrors };
  }

  success(icon: IconCandidate): IconSearchResult {
    return { icon, success: true };
  }

  /**
   * Runs these stages in their fixed order. Resolves with the icon. If there is none, resolves with false after the
   * last stage, otherwise with the state of the search.
   */
  async getIcon(modes?: readonly IconSearchMode[]): Promise<IconSearchResult | IconSearchPassoff | false> {
    if (!modes) throw new Error("modes is required");
    this.#scoreDeclared(this.iconList);
    const found =
      (modes.includes("inline") && (await this.#findInline())) ||
      (modes.includes("fetch") && (await this.#findByFetching())) ||
      (modes.includes("proxy") && this.allowServerProxy && (await this.#findThroughServer()));
    if (found) return this.success(found);
    if (!modes.includes("tab")) return this.passoff();
    const last = this.#chooseLast();
    return last ? this.success(last) : false;
  }

  /** How much a candidate differs from the ideal size, in the larger of its two dimensions: 1 is exact. */
  calculateDeviation({ height = 0, width = 0 }: IconCandidate): number {
    const deviation = Math.max(Math.abs(this.desiredSize - height), Math.abs(this.desiredSize - width));
    return 1 - deviation / this.desiredSize;
  }

  scoreIcon(candidate: IconCandidate): void {
    const { height = 0, score_modifier: modifier, width = 0 } = candidate;
    // A picture that couldn't be loaded has no dimensions.
    const ratio = height && width ? Math.max(height, width) / Math.min(height, width) : 1;
    candidate.score = this.calculateDeviation(candidate) * ratio * (modifier || 1);
  }

  sortDesc(one: IconCandidate, other: IconCandidate): number {
    one.score ??= 0;
    other.score ??= 0;
    return other.score - one.score;
  }

  /** Whether a loaded picture can be used as it is */
  prospectIcon({ verifiedHeight = 0, verifiedWidth = 0 }: IconCandidate): boolean {
    return [verifiedHeight, verifiedWidth].every(
      (length) => length >= this.acceptableMinSize && length <= this.acceptableMaxSize,
    );
  }

  async setIconDimensions(candidate: IconCandidate): Promise<void> {
    const { height, width } = await this.getImageDimensions(candidate.icon);
    Object.assign(candidate, { width, height, verifiedWidth: width, verifiedHeight: height });
  }

  getImageDimensions(source: string): Promise<ImageSize> {
    return new Promise((resolve) => {
      const image = new Image();
      const end = (size: ImageSize) => {
        clearTimeout(timer);
        image.onload = image.onerror = null;
        resolve(size);
      };
      const timer = setTimeout(() => end({ width: 0, height: 0, failed: true, timeout: true }), LOAD_LIMIT);
      image.onload = () => end({ width: image.naturalWidth, height: image.naturalHeight });
      image.onerror = () => end({ width: 0, height: 0, failed: true });
      image.src = source;
    });
  }

  /** Scales down a picture that is too large. Resolves with false if it isn't, or can't be decoded. */
  async downsizeIfPossible(candidate: IconCandidate): Promise<IconCandidate | false> {
    const { isInline, verifiedHeight = 0, verifiedWidth = 0 } = candidate;
    const isLarge = verifiedHeight > this.acceptableMaxSize || verifiedWidth > this.acceptableMaxSize;
    return isInline && isLarge ? this.#shrink(candidate) : false;
  }

  /** A data URL with at most 128 by 128 pixels, or "" */
  resizeBase64Image(dataAddress: string): Promise<string> {
    return optimizeUploadIcon(dataAddress);
  }

  /** Adds "https:" to an address without a scheme. */
  fixDynamicProtocol(address: string): string {
    return address.startsWith("//") ? `https:${address}` : address;
  }

  /**
   * Loads a picture from its own address. Resolves with a data URL, or "". A host that has failed once isn't asked
   * again.
   */
  async getIconFromUrl(address: string): Promise<string> {
    const url = this.fixDynamicProtocol(address);
    const host = this.#hostOf(url);
    if (host === undefined || this.arrHostsWithErrors.includes(host)) return "";
    try {
      // Sites receive neither cookies nor the page's address.
      const response = await fetch(url, {
        credentials: "omit",
        referrerPolicy: "no-referrer",
        signal: AbortSignal.timeout(FETCH_LIMIT),
      });
      const content = await readWithin(response, MAX_IMAGE_SOURCE_BYTES);
      if (!content.type.startsWith("text")) return await dataAddressOf(content);
      // Some sites return the text of a data URL. Any other text is a web page.
      const text = await content.text();
      return isPicture(text) ? text : "";
    } catch {
      this.arrHostsWithErrors.push(host);
      return "";
    }
  }

  /** Loads a picture through the account server. Resolves with a data URL, or "". */
  async fetchIconThroughProxy(address: string): Promise<string> {
    if (!this.allowServerProxy || !this.fetchProxyIcon) return "";
    try {
      return await this.fetchProxyIcon(this.fixDynamicProtocol(address));
    } catch (error) {
      console.warn("The server could not load an icon.", error);
      return "";
    }
  }

  async #findInline(): Promise<IconCandidate | undefined> {
    const pictures = this.#best(isOpenPicture);
    for (const candidate of pictures) {
      await this.setIconDimensions(candidate);
      if (this.prospectIcon(candidate)) return candidate;
      this.scoreIcon(candidate);
    }
    const { acceptableMaxSize } = this;
    const large = pictures.filter(({ height = 0, width = 0 }) => Math.max(height, width) > acceptableMaxSize);
    const best = large.sort(this.sortDesc)[0];
    return (best && (await this.#shrink(best))) || undefined;
  }

  async #findByFetching(): Promise<IconCandidate | undefined> {
    const candidates = this.iconList.filter(isAddress);
    this.#scoreDeclared(candidates);
    candidates.sort(this.sortDesc);
    let fetched = 0;
    for (const [position, candidate] of candidates.entries()) {
      const host = this.#hostOf(this.fixDynamicProtocol(candidate.icon));
      if (host !== undefined && this.arrHostsWithErrors.includes(host)) continue;
      if (fetched++ === MAX_FETCHES) return undefined;
      const picture = await this.getIconFromUrl(candidate.icon);
      if (!picture) candidate.failures = 1;
      else if (await this.#take(candidate, picture)) return candidate;
      else if (position < MAX_FETCHES) await new Promise((resolve) => setTimeout(resolve, PAUSE));
    }
    return undefined;
  }

  async #findThroughServer(): Promise<IconCandidate | undefined> {
    for (const candidate of this.#best(isAddress).slice(0, MAX_PROXIED)) {
      if (await this.#takeFromServer(candidate)) return candidate;
    }
    const smallest = this.acceptableMinSize ** 2;
    const [large] = this.#best(
      ({ failures, height = 0, isInline, width = 0 }) => !isInline && !failures && height * width > smallest,
    );
    if (!large) return undefined;
    if (await this.#takeFromServer(large)) return large;
    const { isInline, verifiedHeight = 0, verifiedWidth = 0 } = large;
    const isEnough = isInline && verifiedHeight * verifiedWidth >= smallest;
    return (isEnough && (await this.#shrink(large))) || undefined;
  }

  /** The tab's own icon, unless the best loaded picture is larger in both dimensions; without such an icon, the best one */
  #chooseLast(): IconCandidate | undefined {
    // Exclude pictures that couldn't be decoded, which would be shown as an empty space.
    const [best, ...others] = this.#best(({ isInline, verifiedWidth }) => isInline === true && verifiedWidth !== 0);
    const ofTab = [best, ...others].find((candidate) => candidate?.source === "tab-data");
    if (!best || !ofTab) return best;
    const isSmaller = (ofTab.height ?? 0) < (best.height ?? 0) && (ofTab.width ?? 0) < (best.width ?? 0);
    return isSmaller ? best : ofTab;
  }

  #best(isMeant: (candidate: IconCandidate) => boolean | undefined): IconCandidate[] {
    return this.iconList.filter(isMeant).sort(this.sortDesc);
  }

  #scoreDeclared(candidates: readonly IconCandidate[]): void {
    for (const candidate of candidates) if (candidate.height && candidate.width) this.scoreIcon(candidate);
  }

  async #takeFromServer(candidate: IconCandidate): Promise<boolean> {
    const picture = await this.fetchIconThroughProxy(candidate.icon);
    // A refusal is a data URL too, but one of a text.
    candidate.failures = isPicture(picture) ? 0 : 1;
    return !candidate.failures && this.#take(candidate, picture);
  }

  /** Keeps a loaded picture. Resolves with true if the search can end with it. */
  async #take(candidate: IconCandidate, picture: string): Promise<boolean> {
    candidate.icon = picture;
    candidate.isInline = true;
    await this.setIconDimensions(candidate);
    if (this.prospectIcon(candidate) || (await this.downsizeIfPossible(candidate))) return true;
    this.scoreIcon(candidate);
    return false;
  }

  /** A picture that can't be decoded stays as it was, and won't become the icon. */
  async #shrink(candidate: IconCandidate): Promise<IconCandidate | false> {
    const picture = await this.resizeBase64Image(candidate.icon);
    if (!picture) return false;
    candidate.icon = picture;
    await this.setIconDimensions(candidate);
    this.scoreIcon(candidate);
    return candidate;
  }

  #hostOf(address: string): string | undefined {
    return URL.parse(address)?.host || undefined;
  }
}

/** Reads an answer up to a limit. */
async function readWithin(response: Response, limit: number): Promise<Blob> {
  const { body, headers } = response;
  const type = headers.get("Content-Type") ?? "";
  if (!body) return new Blob([], { type });
  const tooLarge = new Error("The picture is too large.");
  if (Number(headers.get("Content-Length")) > limit) {
    await body.cancel();
    throw tooLarge;
  }
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let length = 0;
  // Leaving the loop cancels the body.
  for await (const part of body as ReadableStream<Uint8Array<ArrayBuffer>>) {
    length += part.length;
    if (length > limit) throw tooLarge;
    parts.push(part);
  }
  return new Blob(parts, { type });
}

function dataAddressOf(content: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(content);
  });
}
