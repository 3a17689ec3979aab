/**
 * Stands in for the services whose players our pages embed, in tests and wherever there is no network. Each one answers
 * under its real address, with a small page that behaves like the service's player, so the application notices no
 * difference.
 */
import { readFileSync } from "node:fs";
import type { BrowserContext, Page, Route } from "playwright";
import { EMBED_HOSTS, type EmbedService } from "../../shared/protocol/index.ts";

/**
 * "late" players need three seconds, "silent" ones never send messages, and "rude" ones try what players may not do.
 */
export type ServiceBehavior = "late" | "silent" | "rude";

const LATE = 3000;
const CREDIT = "https://www.youtube.com/oembed";

/** Messages of players that only report their state */
const MESSAGES: Partial<Record<EmbedService, readonly unknown[]>> = {
  vimeo: [JSON.stringify({ event: "ready" })],
  instagram: [{ type: "MOUNTED" }, { type: "MEASURE", details: { height: 610 } }],
  reddit: [{ type: "resize.embed", data: 420 }],
  spotify: [{ type: "ready" }],
  streamable: [JSON.stringify({ context: "player.js", event: "ready" })],
  twitter: ["rendered", "resize"].map((word) => ({
    "twttr.embed": { method: `twttr.private.${word}`, params: [{ height: 380 }] },
  })),
  loom: [{ context: "player.js", event: "ready" }],
};

/** A typical preview picture with black bars above and below */
const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="360"><path d="M0 0h480v360H0z"/>
  <path fill="steelblue" d="M0 45h480v270H0z"/><circle cx="330" cy="130" r="40" fill="gold"/></svg>`;

/**
 * Simulates all services until the page or the context is closed. Returns a list to which every requested address
 * outside of this machine is added.
 */
export async function mockServices(
  target: Pick<BrowserContext | Page, "route">,
  manners: Partial<Record<EmbedService, ServiceBehavior>> = {},
): Promise<string[]> {
  const asked: string[] = [];
  await target.route(isOutside, async (route) => {
    const address = route.request().url();
    asked.push(address);
    await answer(route, new URL(address), manners);
  });
  return asked;
}

function isOutside({ hostname, protocol }: URL): boolean {
  return /^https?:$/.test(protocol) && !/^(?:127\.0\.0\.1|(?:.+\.)?localhost|.+\.invalid)$/.test(hostname);
}

async function answer(
  route: Route,
  { host, href, searchParams }: URL,
  manners: Partial<Record<EmbedService, ServiceBehavior>>,
): Promise<void> {
  if (href.startsWith(CREDIT)) {
    const video = new URL(searchParams.get("url") ?? "").searchParams.get("v");
    const json = {
      title: `Film ${video}`,
      author_name: "Harbour films",
      author_url: "https://www.youtube.com/@harbour",
    };
    await route.fulfill({ json, headers: { "access-control-allow-origin": "*" } });
    return;
  }
  for (const [name, hosts] of Object.entries(EMBED_HOSTS)) {
    const service = name as EmbedService;
    if ("pictures" in hosts && hosts.pictures.some((picture) => picture === host)) {
      await route.fulfill({ body: PICTURE, contentType: "image/svg+xml" });
      return;
    }
    if (!hosts.frames.some((frame) => frame === host)) continue;
    if (manners[service] === "late") await new Promise((resolve) => setTimeout(resolve, LATE));
    await route.fulfill({ body: pageOf(service, manners[service]), contentType: "text/html" });
    return;
  }
  await route.abort();
}

function pageOf(service: EmbedService, manner?: ServiceBehavior): string {
  const read = (name: string) => readFileSync(new URL(`${name}.html`, import.meta.url), "utf8");
  if (manner === "rude") return read("rude");
  if (manner === "silent") return read("frame");
  if (service === "youtube" || service === "soundcloud") return read(service);
  return `${read("frame")}<template>${JSON.stringify(MESSAGES[service] ?? [])}</template>`;
}
