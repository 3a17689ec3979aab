/**
 * Changes to the requests of players and posts of other sites that our pages embed, without which these sites refuse an
 * application whose pages come from no web address. They hold for the addresses that our pages frame, and for no others.
 */
import type { Session, WebFrameMain } from "electron";
import { EMBED_HOSTS } from "../../shared/protocol/index.ts";
import { isDesktopAppUrl } from "../pages/index.ts";

type Headers<Value> = Record<string, Value>;

interface FrameRequest {
  url: string;
  method: string;
  frame?: WebFrameMain | null | undefined;
}

const [reddit] = EMBED_HOSTS.reddit.frames;
const [youtube] = EMBED_HOSTS.youtube.frames;
const twitch: readonly string[] = EMBED_HOSTS.twitch.frames;

const REDDIT_POST = /^\/r\/[^/]+\/comments\/[a-z\d]+(?:\/[^/]*)?\/?$/i;
const YOUTUBE_VIDEO = /^\/embed\/[\w-]{11}$/;

/** Whether one of our pages asks for it, in a frame that stands directly in it. */
function isOurFrame({ frame, method }: FrameRequest): boolean {
  const page = frame?.parent;
  return method === "GET" && Boolean(page && !page.parent && isDesktopAppUrl(page.url));
}

/** Whether an address is that of a post or a film as our pages frame them. */
function isFramedByUs(address: string): boolean {
  const { host, password, pathname, protocol, searchParams, username } = new URL(address);
  if (protocol !== "https:" || username || password) return false;
  if (twitch.includes(host)) return true;
  return host === reddit && REDDIT_POST.test(pathname) && searchParams.get("embed") === "true";
}

/**
 * The content policy with our pages among those that may frame the response, if it lets in every page or names our host: Twitch
 * takes that from its address. Both mean pages of the web alone, so a private scheme has to be named.
 */
function withAppPages(policy: string, appOrigin: string): string {
  const { host } = new URL(appOrigin);
  const letsIn = (source: string) =>
    source === "*" || source.replace(/^https?:\/\/|:(?:\d+|\*)$/gi, "").toLowerCase() === host;
  return policy.replace(/(?<=^|[;,])\s*frame-ancestors\s[^;,]*/gi, (directive) =>
    directive.split(/\s+/).some(letsIn) ? `${directive.trimEnd()} ${appOrigin}` : directive,
  );
}

/** Lets our pages frame posts of Reddit. A session keeps only one such listener, so it does the same for films of Twitch. */
export function registerRedditEmbedPolicy({ webRequest }: Session, appOrigin: string): void {
  const urls = [reddit, ...twitch].map((host) => `https://${host}/*`);
  webRequest.onHeadersReceived({ urls, types: ["subFrame"] }, (details, answer) => {
    const { responseHeaders, statusCode, url } = details;
    const change = (): Headers<string[]> | undefined => {
      const isGood = statusCode >= 200 && statusCode < 300;
      if (!responseHeaders || !isGood || !isFramedByUs(url) || !isOurFrame(details)) return undefined;
      return Object.fromEntries(
        Object.entries(responseHeaders).map(([name, values]) => [
          name,
          /^content-security-policy(?:-report-only)?$/i.test(name)
            ? values.map((policy) => withAppPages(policy, appOrigin))
            : values,
        ]),
      );
    };
    const changed = unlessItFails(change);
    answer(changed ? { responseHeaders: changed } : {});
  });
}

/** Tells YouTube's privacy-enhanced player which application embeds it: it plays for nobody else. */
export function registerYouTubeEmbedPolicy({ webRequest }: Session, appId: string): void {
  if (!/^[a-z\d-]+(?:\.[a-z\d-]+)+$/i.test(appId)) {
    throw new Error("YouTube desktop embeds require a valid packaged app ID.");
  }
  const referrer = `https://${appId.toLowerCase()}/`;
  const filter = { urls: [`https://${youtube}/embed/*`], types: ["subFrame" as const] };
  webRequest.onBeforeSendHeaders(filter, (details, answer) => {
    const change = (): Headers<string> | undefined => {
      const { password, pathname, username } = new URL(details.url);
      if (username || password || !YOUTUBE_VIDEO.test(pathname) || !isOurFrame(details)) return undefined;
      const others = Object.entries(details.requestHeaders).filter(([name]) => !/^referr?er$/i.test(name));
      return { ...Object.fromEntries(others), Referer: referrer };
    };
    const changed = unlessItFails(change);
    answer(changed ? { requestHeaders: changed } : {});
  });
}

/** A frame may be gone when we ask about it. Its request then goes on as it is. */
function unlessItFails<Result>(change: () => Result): Result | undefined {
  try {
    return change();
  } catch (error) {
    console.warn("The request of an embedded player couldn't be looked at.", error);
    return undefined;
  }
}
