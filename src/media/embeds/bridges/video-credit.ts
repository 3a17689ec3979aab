/** Requests the author of the current YouTube video from its "oEmbed" endpoint. */
import type { EmbedBuildOptions, MediaAttribution } from "../../types/index.ts";
import { fieldAt } from "../message-fields.ts";
import { creditText, serviceAddress } from "./credit-fields.ts";

const SITE = "https://www.youtube.com";
const SITE_HOSTS = ["youtube.com", "www.youtube.com"];
/**
 * An id that matches can be put into an address without escaping.
 */
const VIDEO_ID = /^[\w-]{11}$/;
const CHANNEL_PATH = /^\/(?:@[^/]+|(?:channel|user|c)\/[^/]+)\/?$/;
/** In milliseconds */
const TIMEOUT = 8000;
/**
 * In characters of the decoded text, not in bytes
 */
const ANSWER_LENGTH = 65_536;

/** Reports the authors of a player's videos. Only the latest one counts. */
export class VideoCredit {
  readonly #options: Required<Pick<EmbedBuildOptions, "onState">> & Pick<EmbedBuildOptions, "isCurrent">;
  /**
   * Kept after a failure too, so a video whose credit couldn't be loaded isn't requested again
   * until another id has been reported.
   */
  #last: string | undefined;
  #request: AbortController | undefined;
  #destroyed = false;

  constructor(options: Required<Pick<EmbedBuildOptions, "onState">> & Pick<EmbedBuildOptions, "isCurrent">) {
    this.#options = options;
  }

  /** Players report the id repeatedly, so it is only requested when it changes. */
  async update(id: unknown): Promise<void> {
    if (!this.#wanted || typeof id !== "string" || !VIDEO_ID.test(id) || id === this.#last) return;
    this.#last = id;
    // The earlier call of `update` then ends with an "AbortError", which it ignores.
    this.#request?.abort();
    const request = new AbortController();
    this.#request = request;
    // A later call replaces `#request`, so comparing the controllers shows whether this call is
    // still the latest.
    const isFresh = () => this.#wanted && this.#request === request;
    // Removes the previous video's credit at once, so it isn't shown with the new video while the
    // request is running or if it fails.
    this.#options.onState({ attribution: null });
    // The reason is an ordinary error. Unlike the "AbortError" of a replaced request, it leads to
    // a warning below.
    const timer = setTimeout(() => request.abort(new Error(`No answer within ${TIMEOUT} ms.`)), TIMEOUT);
    try {
      const attribution = await askFor(id, request.signal);
      if (isFresh() && !request.signal.aborted) this.#options.onState({ attribution });
    } catch (error) {
      const isAbort = error instanceof DOMException && error.name === "AbortError";
      if (isFresh() && !isAbort) console.warn("The credit of a video could not be loaded.", error);
    } finally {
      clearTimeout(timer);
    }
  }

  /**
   * The abort alone wouldn't prevent new requests. `#destroyed` makes later calls of `update`
   * return immediately.
   */
  destroy(): void {
    this.#destroyed = true;
    this.#request?.abort();
  }

  get #wanted(): boolean {
    return !this.#destroyed && this.#options.isCurrent?.() !== false;
  }
}

/**
 * Throws if the service gives no usable response, which leads to a warning. Returns null if the
 * response is readable but doesn't name a title, an author and a channel.
 */
async function askFor(id: string, signal: AbortSignal): Promise<MediaAttribution | null> {
  const url = `${SITE}/watch?v=${id}`;
  const response = await fetch(`${SITE}/oembed?${new URLSearchParams({ url, format: "json" })}`, {
    credentials: "omit",
    redirect: "error",
    referrerPolicy: "no-referrer",
    signal,
  });
  if (!response.ok) throw new Error(`The service has answered with ${response.status}.`);
  const text = await response.text();
  if (text.length > ANSWER_LENGTH) throw new Error("The service's response is too long.");
  const answer: unknown = JSON.parse(text);

  const title = creditText(fieldAt(answer, "title"));
  const creator = creditText(fieldAt(answer, "author_name"));
  const channel = serviceAddress(fieldAt(answer, "author_url"), SITE_HOSTS);
  if (!title || !creator || !channel || channel.search || channel.hash) return null;
  return CHANNEL_PATH.test(channel.pathname) ? { title, creator, url, creatorUrl: channel.href } : null;
}
