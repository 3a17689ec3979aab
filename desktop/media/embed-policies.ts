/**
 * Changes requests of embedded players and posts from other sites. Otherwise these sites reject the application,
 * because its pages have no web address. Only affects the addresses that our pages embed.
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

/** Whether a request comes from a frame directly inside one of our pages */
function isOurFrame({ frame, method }: FrameRequest): boolean {
  const page = frame?.parent;
  return method === "GET" && Boolean(page && !page.parent && isDesktopAppUrl(page.url));
}

/** Whether an address is that of a post or video in the form in which our pages embed it */
function isFramedByUs(address: string): boolean {
  const { host, password, pathname, protocol, searchParams, username } = new URL(address);
  if (protocol !== "https:" || username || password) return false;
  if (twitch.includes(host)) return true;
  return host === reddit && REDDIT_POST.test(pathname) && searchParams.get("embed") === "true";
}

/**
 * Adds our pages to those that may embed the response, if its content security policy allows every page or names our
 * host, which Twitch reads from its own address. Both only refer to web pages, so a private scheme has to be listed.
 */
function withAppPages(policy: string, appOrigin: string): string {
  const { host } = new URL(appOrigin);
  const letsIn = (source: string) =>
    source === "*" || source.replace(/^https?:\/\/|:(?:\d+|\*)$/gi, "").toLowerCase() === host;
  return policy.replace(/(?<=^|[;,])\s*frame-ancestors\s[^;,]*/gi, (directive) =>
    directive.split(/\s+/).some(letsIn) ? `${directive.trimEnd()} ${appOrigin}` : directive,
  );
}

/**
 * Lets our pages embed posts from Reddit. Also does this for videos from Twitch, because a session can only have one
 * such listener.
 */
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

/** Tells YouTube's privacy-enhanced player which application embeds it, because it doesn't play otherwise. */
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

/** A frame may already be gone. Its request is then sent unchanged. */
function unlessItFails<Result>(change: () => Result): Result | undefined {
  try {
    return change();
  } catch (error) {
    console.warn("A request of an embedded player could not be checked.", error);
    return undefined;
  }
}
