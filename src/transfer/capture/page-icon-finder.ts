/**
 * Finds the best icon for a captured page among the pictures that it names. The search has stages, so that the browser's extension
 * can begin it where it may load pictures itself, and the manager page can go on from there. A finder is for one search.
 */
import { MAX_IMAGE_SOURCE_BYTES, optimizeUploadIcon } from "../../core/images/index.ts";

export interface IconCandidate {
  /** An address, which may begin with "//", or the picture itself as a data address. */
  icon: string;
  /** "tab-data" is the browser tab's icon, "twitter-tag" and "og-tag" are the pictures of social cards. */
  source?: string;
  /** As declared; as measured once the picture is loaded. */
  width?: number;
  height?: number;
  verifiedWidth?: number;
  verifiedHeight?: number;
  /** The higher, the better. */
  score?: number;
  score_modifier?: number;
  /** 1 when the picture couldn't be had. */
  failures?: 0 | 1;
  /** `icon` holds the picture. */
  isInline?: boolean;
}

export interface IconSearchResult {
  icon: IconCandidate;
  success: true;
}

/** Where a search stands, for another finder that goes on with it. */
export interface IconSearchPassoff {
  iconList: IconCandidate[];
  success: true;
  passoff: true;
  arrHostsWithErrors: string[];
}

/**
 * The stages: pictures that are here, those that can be loaded from their own address, those that the account server fetches, and the
 * last choice, which ends the search.
 */
export type IconSearchMode = "inline" | "fetch" | "proxy" | "tab";

export interface PageIconFinderOptions {
  allowServerProxy?: boolean;
  /** Answers a data address, or "". */
  fetchProxyIcon?(address: string): Promise<string>;
}

export interface ImageSize {
  width: number;
  height: number;
  failed?: true;
  timeout?: true;
}

const SOCIAL_CARDS: ReadonlySet<unknown> = new Set(["twitter-tag", "og-tag"]);
const MOST_FETCHES = 5;
const MOST_PROXIED = 2;
/** In milliseconds. */
const FETCH_LIMIT = 2000;
const LOAD_LIMIT = 3000;
const PAUSE = 250;

const isPicture = (text: string) => /^data:image\//i.test(text);
const isOpenPicture = ({ isInline, source }: IconCandidate) => isInline && !SOCIAL_CARDS.has(source);
const isAddress = ({ isInline, source }: IconCandidate) => !isInline && !SOCIAL_CARDS.has(source);

export class PageIconFinder {
  iconList: IconCandidate[] = [];
  /** Nothing more is loaded from these. */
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

  /** Takes over the search of another finder. */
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
   * Runs these stages, in their own order. Answers the icon; false when the last stage finds none; without that one, where the
   * search stands.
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

  /** How near a candidate comes to the wished size, as the larger of its two distances: 1 is exact. */
  calculateDeviation({ height = 0, width = 0 }: IconCandidate): number {
    const deviation = Math.max(Math.abs(this.desiredSize - height), Math.abs(this.desiredSize - width));
    return 1 - deviation / this.desiredSize;
  }

  scoreIcon(candidate: IconCandidate): void {
    const { height = 0, score_modifier: modifier, width = 0 } = candidate;
    // What couldn't be loaded has no shape.
    const ratio = height && width ? Math.max(height, width) / Math.min(height, width) : 1;
    candidate.score = this.calculateDeviation(candidate) * ratio * (modifier || 1);
  }

  sortDesc(one: IconCandidate, other: IconCandidate): number {
    one.score ??= 0;
    other.score ??= 0;
    return other.score - one.score;
  }

  /** Whether a loaded picture can be taken as it is. */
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

  /** Makes a picture small that is too large. False when it isn't, or can't be read. */
  async downsizeIfPossible(candidate: IconCandidate): Promise<IconCandidate | false> {
    const { isInline, verifiedHeight = 0, verifiedWidth = 0 } = candidate;
    const isLarge = verifiedHeight > this.acceptableMaxSize || verifiedWidth > this.acceptableMaxSize;
    return isInline && isLarge ? this.#shrink(candidate) : false;
  }

  /** A data address of at most 128 by 128 pixels, or "". */
  resizeBase64Image(dataAddress: string): Promise<string> {
    return optimizeUploadIcon(dataAddress);
  }

  /** Gives an address that leaves the scheme to its page the one of the web. */
  fixDynamicProtocol(address: string): string {
    return address.startsWith("//") ? `https:${address}` : address;
  }

  /** Loads a picture from its own address: a data address, or "". A host that fails once isn't asked again. */
  async getIconFromUrl(address: string): Promise<string> {
    const url = this.fixDynamicProtocol(address);
    const host = this.#hostOf(url);
    if (host === undefined || this.arrHostsWithErrors.includes(host)) return "";
    try {
      // Sites get neither the user's sign-ins nor the page's address.
      const response = await fetch(url, {
        credentials: "omit",
        referrerPolicy: "no-referrer",
        signal: AbortSignal.timeout(FETCH_LIMIT),
      });
      const content = await readWithin(response, MAX_IMAGE_SOURCE_BYTES);
      if (!content.type.startsWith("text")) return await dataAddressOf(content);
      // Some sites hand out the text of a data address. Any other text is a page.
      const text = await content.text();
      return isPicture(text) ? text : "";
    } catch {
      this.arrHostsWithErrors.push(host);
      return "";
    }
  }

  /** Has the account server load a picture: a data address, or "". */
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
      if (fetched++ === MOST_FETCHES) return undefined;
      const picture = await this.getIconFromUrl(candidate.icon);
      if (!picture) candidate.failures = 1;
      else if (await this.#take(candidate, picture)) return candidate;
      else if (position < MOST_FETCHES) await new Promise((resolve) => setTimeout(resolve, PAUSE));
    }
    return undefined;
  }

  async #findThroughServer(): Promise<IconCandidate | undefined> {
    for (const candidate of this.#best(isAddress).slice(0, MOST_PROXIED)) {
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

  /** The best of what is here, but the tab's own icon unless that is smaller in both directions. */
  #chooseLast(): IconCandidate | undefined {
    // What has been tried and didn't load would be an empty place.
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
    // A refusal comes as a data address, too: of a text.
    candidate.failures = isPicture(picture) ? 0 : 1;
    return !candidate.failures && this.#take(candidate, picture);
  }

  /** Keeps a loaded picture. True when the search can end with it. */
  async #take(candidate: IconCandidate, picture: string): Promise<boolean> {
    candidate.icon = picture;
    candidate.isInline = true;
    await this.setIconDimensions(candidate);
    if (this.prospectIcon(candidate) || (await this.downsizeIfPossible(candidate))) return true;
    this.scoreIcon(candidate);
    return false;
  }

  /** A picture that can't be read stays as it was: it would be no icon. */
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
