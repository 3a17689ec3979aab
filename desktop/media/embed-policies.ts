/**
 * Changes to the requests of players and posts of other sites that our pages embed, without which these sites refuse an
 * application whose pages come from no web address.
 */
import type { Session, WebFrameMain } from "electron";
import { isDesktopAppUrl } from "../pages/index.ts";

/** Whether the frame stands directly in one of our pages. */
function isInAppPage(frame: WebFrameMain | null | undefined): boolean {
  const page = frame?.parent;
  return Boolean(page && !page.parent && isDesktopAppUrl(page.url));
}

/** The content policy with our pages among those that may frame the response, if all web pages may. */
export function withAppPages(policy: string, appOrigin: string): string {
  return policy.replace(/(?<=^|[;,])\s*frame-ancestors\s[^;,]*/gi, (directive) =>
    // "Every source" means those of the web alone: a private scheme has to be named.
    directive.split(/\s+/).includes("*") ? `${directive.trimEnd()} ${appOrigin}` : directive,
  );
}

/** Lets our pages frame the posts of Reddit that every web page may frame. */
export function registerRedditEmbedPolicy({ webRequest }: Session, appOrigin: string): void {
  const filter = { urls: ["https://embed.reddit.com/*"], types: ["subFrame" as const] };
  webRequest.onHeadersReceived(filter, ({ frame, responseHeaders }, answer) => {
    if (!responseHeaders || !isInAppPage(frame)) {
      answer({});
      return;
    }
    const changed = Object.entries(responseHeaders).map(([name, values]) => [
      name,
      name.toLowerCase() === "content-security-policy"
        ? values.map((policy) => withAppPages(policy, appOrigin))
        : values,
    ]);
    answer({ responseHeaders: Object.fromEntries(changed) });
  });
}

/** Tells YouTube's privacy-enhanced player which application embeds it: it plays for nobody else. */
export function registerYouTubeEmbedPolicy({ webRequest }: Session, appId: string): void {
  if (!/^[a-z\d-]+(?:\.[a-z\d-]+)+$/i.test(appId)) {
    throw new Error("YouTube desktop embeds require a valid packaged app ID.");
  }
  const referrer = `https://${appId.toLowerCase()}/`;
  const filter = { urls: ["https://www.youtube-nocookie.com/embed/*"], types: ["subFrame" as const] };
  webRequest.onBeforeSendHeaders(filter, ({ frame, requestHeaders }, answer) => {
    if (!isInAppPage(frame)) {
      answer({});
      return;
    }
    const others = Object.entries(requestHeaders).filter(([name]) => name.toLowerCase() !== "referer");
    answer({ requestHeaders: { ...Object.fromEntries(others), Referer: referrer } });
  });
}
