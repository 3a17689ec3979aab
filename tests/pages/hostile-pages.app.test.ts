/** Users save links to any page, even to those that try to make browsers or servers hang. */
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { crc32, deflateSync, gzipSync } from "node:zlib";
import { type Browser, chromium, type Page } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { LoadAnswer, SignedInAnswer, SyncAnswer } from "../../shared/protocol/index.ts";
import { browserOptions } from "../browser.ts";
import { type ScratchServer, startScratchServer } from "../scratch-server.ts";

const MIB = 1024 * 1024;

/**
 * Builds one PNG chunk: length, type, content, checksum. The length counts only the content, but
 * the checksum also covers the type. Both numbers share one buffer of eight bytes, which is split
 * around the body.
 */
function chunk(type: string, content: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), content]);
  const numbers = Buffer.alloc(8);
  numbers.writeUInt32BE(content.length, 0);
  numbers.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([numbers.subarray(0, 4), body, numbers.subarray(4)]);
}

/** Returns a black square. */
function png(side: number): Buffer {
  // Width and height take four bytes each, of which only the lower two are filled, so a side can
  // be at most 65,535. 12,000 becomes 46 and 224, as 46 × 256 + 224. The 1 after them means one
  // bit per pixel.
  const header = Buffer.from([0, 0, side >> 8, side & 255, 0, 0, side >> 8, side & 255, 1, 0, 0, 0, 0]);
  // Each row has one byte for its filter and one for every eight pixels. A side of 12,000 gives
  // 1,501 × 12,000 bytes, about 18 MB of zeros, which shrink to a small file but need 576 MB when
  // decoded to four bytes per pixel.
  const points = deflateSync(Buffer.alloc((Math.ceil(side / 8) + 1) * side));
  const chunks = [chunk("IHDR", header), chunk("IDAT", points), chunk("IEND", Buffer.alloc(0))];
  return Buffer.concat([Buffer.from("\x89PNG\r\n\x1a\n", "latin1"), ...chunks]);
}

const svg = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">${content}</svg>`;
/** Each group contains ten copies of the previous one. */
const copies = Array.from(
  { length: 12 },
  (_, index) => `<g id="c${index + 1}">${`<use href="#c${index}" x="1"/>`.repeat(10)}</g>`,
);

/**
 * Small files that are expensive to draw. The last group of copies alone repeats the path 10^12
 * times, the blurs are nested 90 deep, and each dashed line has ten billion dashes and gaps. The
 * "i" of "filter" is a character reference, so a plain search for the word doesn't find it.
 */
const ICONS: Record<string, string | Buffer> = {
  "/fine.png": png(16),
  "/huge.png": png(12_000),
  "/copies.svg": svg(`<path id="c0" d="M0 0h9v9z"/>${copies.join("")}`),
  "/blurred.svg": svg(`${'<g style="f&#105;lter: blur(9px)">'.repeat(90)}<path d="M0 0h9v9z"/>${"</g>".repeat(90)}`),
  "/dashed.svg": svg('<path d="M0 0H1e6" stroke="red" stroke-dasharray=".0001"/>'.repeat(200)),
};

/**
 * The second icon claims to be larger but is the small square, so each of these pages also offers
 * an icon that can be used.
 */
const withIcon = (icon: string) => (response: ServerResponse) =>
  response.end(`<title>Trap</title><link rel=icon href=${icon}><link rel=icon sizes=999x999 href=/fine.png>`);

/** Except for the first one, these pages try to overload the server or the browser. */
const PAGES: Record<string, (response: ServerResponse) => unknown> = {
  "/fine": (response) => response.end("<title>A fine page</title>"),
  "/huge": withIcon("/huge.png"),
  "/copies": withIcon("/copies.svg"),
  "/blurred": withIcon("/blurred.svg"),
  "/dashed": withIcon("/dashed.svg"),
  "/tag": (response) => response.end(`<a ${"b=c ".repeat(MIB / 2)}`),
  "/title": (response) => response.end(`<title>${"&amp; ".repeat(MIB / 2)}</title>`),
  "/nested": (response) => response.end("<div>".repeat(MIB / 2)),
  "/packed": (response) => response.setHeader("Content-Encoding", "gzip").end(gzipSync(Buffer.alloc(99 * MIB, "<b>"))),
  "/circles": (response) => response.writeHead(302, { Location: "/circles" }).end(),
  "/dripping": (response) => response.write("<title>"),
  "/silent": () => {},
  "/mute": () => {},
};

/**
 * Some handlers never finish: "/silent" and "/mute" send nothing, and "/dripping" stops after an
 * opening tag. Paths in neither table, such as "/missing-1", get a 404.
 */
const web = createServer((request, response) => {
  const path = request.url ?? "";
  // Set before the handlers run, because most of them end the response. "image/any" is no real
  // format, so a reader has to look at the content.
  response.setHeader("Content-Type", path in ICONS ? "image/any" : "text/html");
  if (ICONS[path]) response.end(ICONS[path]);
  else if (PAGES[path]) PAGES[path](response);
  else response.writeHead(404).end();
});
let address: string;
let server: ScratchServer;
let browser: Browser;

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>((listening) => web.listen(0, "127.0.0.1", listening));
  address = `http://127.0.0.1:${(web.address() as AddressInfo).port}`;
  server = await startScratchServer({ DOVENIX_TEST: "1" });
  browser = await chromium.launch(browserOptions());
});
afterAll(async () => {
  // Requests that are never answered would otherwise keep this server open.
  web.closeAllConnections();
  web.close();
  // If the setup failed early, the browser or the server may not exist.
  await browser?.close();
  await server?.close();
});

/** Registers a user whose onboarding is done, in a separate browser. */
async function register(name: string) {
  // The context shares its cookies between these requests and the page returned below, so the page
  // has the session of the registration.
  const context = await browser.newContext();
  const send = async <Answer>(path: string, form: Record<string, string>): Promise<Answer> =>
    (await context.request.post(server.address + path, { form, headers: { Origin: server.address } })).json();
  const account = { proc: "register", name, email: `${name}@example.org`, pass: "a long password" };
  const { hash } = await send<SignedInAnswer>("/accounts", account);
  const post = <Answer>(fields: Record<string, string>) => send<Answer>(`/bookmarks/index/acc/${hash}`, fields);
  for (const proc of ["onboarded", "starting_choices_dismiss"]) await post({ proc, value: "1" });
  await post({ proc: "theme_first_run_complete", theme_system_enabled: "1", theme_id: "", status: "skipped" });
  // An empty path creates a folder, any other a link. The address is encoded twice, so ":" becomes
  // "%253A", before the form is encoded for sending.
  const add = async (parent_id: number, path: string): Promise<number> => {
    const value = path && encodeURIComponent(encodeURIComponent(address + path));
    const fields = { parent_id: String(parent_id), is_url: String(path !== ""), nickname: path || "Traps", value };
    return (await post<{ stack_id: number }>({ proc: "new", ...fields })).stack_id;
  };
  return { page: await context.newPage(), hash, post, add };
}

/**
 * A page whose main thread is stuck draws no frame, so this would never resolve and the test would
 * time out.
 */
const frame = (page: Page) => page.evaluate(() => new Promise((drawn) => requestAnimationFrame(drawn)));

it("opens, scrolls and deletes as usual with links to a dozen hostile pages, also for other users", async () => {
  const [ada, bob] = [await register("ada"), await register("bob")];
  const folder = await ada.add(0, "");
  const traps: number[] = [];
  // Skips "/fine". The traps keep the order of PAGES, so the first four are the ones with icons,
  // which the test relies on below.
  for (const path of Object.keys(PAGES).slice(1)) traps.push(await ada.add(folder, path));
  for (let count = 1; count <= 40; count++) await ada.add(folder, `/missing-${count}`);
  // Deliberately not awaited yet: Bob's link has to be read while the server is still busy with
  // Ada's traps.
  const reading = ada.post({ proc: "process_web", buffer: JSON.stringify(traps) });

  const link = await bob.add(0, "/fine");
  const ask = () => bob.post<SyncAnswer>({ proc: "sync", sync: "0", proxy_watch: JSON.stringify([link]) });
  await expect.poll(async () => (await ask()).proxy_progress).toMatchObject([{ data: { nickname: "A fine page" } }]);

  await reading;
  const readAgain = () => ada.post({ proc: "process_web", buffer: JSON.stringify(traps.slice(0, 4)) });
  // Each poll asks for the four icons again, then loads the account. An item that isn't there
  // gives undefined, which doesn't match, so polling goes on.
  const icons = async () => {
    await readAgain();
    const { stack } = await ada.post<LoadAnswer>({ proc: "load" });
    return traps.slice(0, 4).map((id) => stack[folder]?.[id]?.[0].icon);
  };
  await expect.poll(icons).toEqual(Array(4).fill(expect.stringMatching(/\.png$/)));

  const { page } = ada;
  await page.goto(`${server.address}/${ada.hash}`);
  await page.locator(".menuItem", { hasText: "Traps" }).click();
  // Puts the mouse over the list, so that the wheel events below scroll it.
  await page.locator(".menuItem", { hasText: "/silent" }).hover();
  await frame(page);
  const last = page.locator(".menuItem", { hasText: "/missing-40" });
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, 500);
      await frame(page);
      return last.isVisible();
    })
    .toBe(true);
  await page.locator(`.stackBarActions[stack_id="${folder}"] .stackTrash`).click();
  await page.getByRole("button", { name: "Delete folder" }).click();
  await last.waitFor({ state: "detached" });
  // The folder was Ada's only item at the top, so nothing may remain of it or of its 52 links.
  expect((await ada.post<LoadAnswer>({ proc: "load" })).stack).toEqual({});
});
