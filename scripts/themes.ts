/**
 * `node scripts/run.mjs themes`: writes the theme files that come with the application, and their pictures, for which
 * it chooses each theme in the application itself. Run this after changing the looks below, the picture of a theme or
 * the look of lists. The results are committed, so that builds don't need a browser for them.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { extname } from "node:path";
import { type Browser, type CDPSession, chromium, type Page } from "playwright";
import { TestDevice } from "../local-server/server/test-device.ts";
import { ROOT_ID } from "../shared/bookmarks/index.ts";
import catalog from "../src/assets/themes/catalog.json";
import {
  buildThemeFile,
  encodeCompressedThemeFile,
  importThemeFileToPendingTheme,
  type ThemeDesktopValues,
  type ThemeDisplayValues,
} from "../src/themes/file/index.ts";
import { type Application, startApplication } from "../tests/application.ts";
import { build } from "./build.ts";
import { requireChromium } from "./chromium.ts";

const FOLDER = "src/assets/themes";
/** The size of the pictures that show a theme */
const WIDTH = 800;
const HEIGHT = 500;
/** The size of the picture behind the lists */
const BACKGROUND = { width: 2560, height: 1600 };

/** The minimum contrast of every text, whatever is behind the window */
const CONTRAST = 4.5;

interface Look {
  display: ThemeDisplayValues;
  desktop?: ThemeDesktopValues;
}

/** The default theme has its own file, because it has no look. */
const LOOKS: Readonly<Record<string, Look>> = {
  forsted: {
    display: { stackBackgroundEnabled: true, stackBackgroundColor: "#1d1c1b", stackBackgroundOpacity: 72 },
    desktop: {
      desktopWindowBackgroundEnabled: true,
      desktopAppearanceMode: "blur",
      desktopBackdropBlur: true,
      desktopBackdropBlurAmount: 30,
      desktopWindowTransparency: 45,
    },
  },
  "space-suit": {
    display: { stackBackgroundEnabled: true, stackBackgroundColor: "#14142b", stackBackgroundOpacity: 86 },
  },
  dew: {
    display: {
      brightness: "light",
      stackBackgroundEnabled: true,
      stackBackgroundColor: "#f7fbf8",
      stackBackgroundOpacity: 92,
    },
  },
};

type Format = "image/jpeg" | "image/png" | "image/webp";

/**
 * Draws pictures above each other, the first one at the bottom and blurred by `blur` pixels. Returns the result as a
 * data URL.
 */
async function paint(
  browser: Browser,
  layers: readonly string[],
  size: { width: number; height: number },
  format: Format,
  blur = 0,
): Promise<string> {
  const page = await browser.newPage();
  const address = await page.evaluate(
    async ({ blur, format, layers, size: { height, width } }) => {
      const canvas = Object.assign(document.createElement("canvas"), { width, height });
      const context = canvas.getContext("2d")!;
      context.imageSmoothingQuality = "high";
      for (const [place, source] of layers.entries()) {
        const image = Object.assign(new Image(width, height), { src: source });
        await image.decode();
        const edge = place ? 0 : 2 * blur;
        context.filter = edge ? `blur(${blur}px)` : "none";
        context.drawImage(image, -edge, -edge, width + 2 * edge, height + 2 * edge);
      }
      return canvas.toDataURL(format, 0.88);
    },
    { blur, format, layers, size },
  );
  await page.close();
  return address;
}

const bytesOf = (address: string) => Buffer.from(address.slice(address.indexOf(",") + 1), "base64");
const drawing = (name: string) =>
  `data:image/svg+xml;base64,${readFileSync(`${FOLDER}/${name}.svg`).toString("base64")}`;

async function writeThemeFile(browser: Browser, id: string, name: string, { desktop, display }: Look): Promise<void> {
  const hasPicture = id !== "forsted";
  const background = hasPicture && (await paint(browser, [drawing(`${id}/background`)], BACKGROUND, "image/webp"));
  const { theme, warnings } = buildThemeFile(
    { display: { ...display, ...(display.stackBackgroundEnabled && { stackBackgroundEnabled: "1" }) } },
    {
      name,
      exportedAt: "2026-06-19T00:00:00.000Z",
      generatorApp: "dovenix-desktop",
      ...(desktop && { desktopSettings: desktop }),
      ...(background && { assets: { background } }),
    },
  );
  const { errors } = importThemeFileToPendingTheme(JSON.stringify(theme));
  const problem = [...errors, ...warnings].find(({ severity }) => severity === "error") ?? errors[0];
  if (problem) throw new Error(`"${name}" isn't a valid theme: ${problem.message} (${problem.field})`);
  const { blob } = await encodeCompressedThemeFile(theme);
  writeFileSync(`${FOLDER}/${id}/theme.dnv`, Buffer.from(await blob.arrayBuffer()));
}

/**
 * The contents of the pictures: folders, and in one of them a few links, each with a drawing and a color for its icon
 */
const FOLDERS = ["Kitchen", "Reading pile", "Flat hunt", "Music", "Studio", "Balcony garden"];
const OPEN = "Flat hunt";
const LINKS: readonly [title: string, icon: string, color: string][] = [
  ["Questions for the viewing", "message-circle-question-mark", "#c46a3c"],
  ["Moving boxes", "package", "#b0486a"],
  ["What can I afford?", "calculator", "#3b6ea8"],
  ["Rooms by the week", "moon", "#4a4f7c"],
  ["Bike there in 12 minutes", "bike", "#3f8a68"],
];

async function drawIcon(browser: Browser, name: string, color: string): Promise<string> {
  const glyph = readFileSync(`node_modules/lucide-static/icons/${name}.svg`, "utf8")
    .replace(/<!--.*?-->/s, "")
    .replace("<svg", '<svg x="12" y="12"')
    .replace('width="24"', 'width="40"')
    .replace('height="24"', 'height="40"')
    .replace("currentColor", "#fff");
  const plate = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><rect width="64" height="64" rx="14" fill="${color}"/>${glyph}</svg>`;
  const address = `data:image/svg+xml;base64,${Buffer.from(plate).toString("base64")}`;
  return (await paint(browser, [address], { width: 64, height: 64 }, "image/png")).split(",")[1]!;
}

/** Creates an account that has never had a theme. Returns its hash and its session. */
async function makeAccount(
  browser: Browser,
  { serverAddress }: Application,
): Promise<{ hash: string; session: string }> {
  const device = new TestDevice({
    fetch: async (request: Request) =>
      fetch(serverAddress + new URL(request.url).pathname, {
        method: "POST",
        headers: request.headers,
        body: await request.text(),
      }),
  });
  const fields = { name: "Marlene Voss", email: `marlene${performance.now()}@example.org`, pass: "a long password" };
  const answer = await device.post("register", fields);
  if (!("hash" in answer))
    throw new Error(`The account for the pictures could not be created: ${JSON.stringify(answer)}`);
  const { hash } = answer;
  for (const proc of ["onboarded", "starting_choices_dismiss"] as const) await device.post(proc, { value: 1 }, hash);
  let open = 0;
  for (const nickname of FOLDERS) {
    const folder = await device.post("new", { parent_id: ROOT_ID, is_url: 0, nickname, value: "" }, hash);
    if (nickname === OPEN && "stack_id" in folder) open = Number(folder.stack_id);
  }
  for (const [nickname, icon, color] of LINKS) {
    const faviconBase64 = await drawIcon(browser, icon, color);
    const value = `https://example.org/${icon}`;
    const link = {
      parent_id: open,
      is_url: 1,
      nickname,
      titled: 1,
      value,
      faviconBase64,
      faviconFormat: "png",
    } as const;
    await device.post("new", link, hash);
  }
  return { hash, session: device.token };
}

async function capture(session: CDPSession): Promise<string> {
  const { data } = await session.send("Page.captureScreenshot", { format: "png" });
  return `data:image/png;base64,${data}`;
}

/** Chooses a theme in a new account, and returns a picture of the result. */
async function photograph(browser: Browser, application: Application, id: string): Promise<string> {
  const { hash, session } = await makeAccount(browser, application);
  const page = await application.page();
  await page.evaluate(async (token) => {
    localStorage.clear();
    await window.dovenixDesktop?.setProtectedValue("dovenix_native_session", token);
  }, session);
  const client = await page.context().newCDPSession(page);
  const metrics = { width: WIDTH, height: HEIGHT, deviceScaleFactor: 2, mobile: false };
  await client.send("Emulation.setDeviceMetricsOverride", metrics);
  // The background can be transparent.
  await client.send("Emulation.setDefaultBackgroundColorOverride", { color: { r: 0, g: 0, b: 0, a: 0 } });
  await page.goto(new URL(`/${hash}`, page.url()).href);
  await page.locator(`.theme-card[data-theme-id="${id}"]`).click();
  await page.locator(".theme-first-run-actions .primary").click();
  await page.locator("dovenix-theme-picker").waitFor({ state: "detached", timeout: 30_000 });
  await page.getByText(OPEN, { exact: true }).first().click();
  await page.getByText(LINKS[0]![0], { exact: true }).first().waitFor();
  await page.mouse.move(WIDTH - 1, HEIGHT - 1);
  await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
  await page.waitForTimeout(1500);
  const picture = await capture(client);
  const { contrast, text } = await hardestText(browser, await readTexts(page, client));
  console.log(`${id}: ${contrast.toFixed(1)}:1 at least ("${text}")`);
  if (contrast < CONTRAST) throw new Error(`Texts are hard to read with the theme "${id}".`);
  await client.detach();
  return picture;
}

interface ShownText {
  text: string;
  color: string;
  box: { x: number; y: number; width: number; height: number };
}

/** Returns the texts of the lists and of the header, and a picture of what is behind them. */
async function readTexts(page: Page, client: CDPSession): Promise<{ ground: string; texts: ShownText[] }> {
  const texts = await page.evaluate(() => {
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const found: ShownText[] = [];
    const add = (text: string, color: string, owner: Element, { height, width, x, y }: DOMRect) => {
      // Ignore texts that are covered by a list or cut off.
      const top = document.elementFromPoint(x + width / 2, y + height / 2);
      const isSeen = width > 1 && top && (top.contains(owner) || owner.contains(top));
      if (isSeen && text.trim()) found.push({ text, color, box: { x, y, width, height } });
    };
    while (walker.nextNode()) {
      const { data, parentElement: owner } = walker.currentNode as Text;
      if (!owner?.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
      const range = new Range();
      range.selectNodeContents(walker.currentNode);
      add(data, getComputedStyle(owner).color, owner, range.getBoundingClientRect());
    }
    for (const field of document.querySelectorAll<HTMLInputElement>("input[placeholder]")) {
      const { color } = getComputedStyle(field, "::placeholder");
      if (field.checkVisibility()) add(field.placeholder, color, field, field.getBoundingClientRect());
    }
    return found;
  });
  const style = await page.addStyleTag({
    content: "*, ::placeholder { color: transparent !important; transition: none !important }",
  });
  const ground = await capture(client);
  await style.evaluate((element) => (element as Element).remove());
  return { ground, texts };
}

/** Returns the text with the least contrast, with a black and with a white background behind the window. */
async function hardestText(
  browser: Browser,
  { ground, texts }: { ground: string; texts: ShownText[] },
): Promise<{ contrast: number; text: string }> {
  const page = await browser.newPage();
  const results = await page.evaluate(
    async ({ ground, texts, width }) => {
      const image = Object.assign(new Image(), { src: ground });
      await image.decode();
      const scale = image.width / width;
      const canvas = Object.assign(document.createElement("canvas"), { width: image.width, height: image.height });
      const context = canvas.getContext("2d", { willReadFrequently: true })!;
      const light = (data: Uint8ClampedArray, at: number) => {
        const [red = 0, green = 0, blue = 0] = [0, 1, 2].map((part) => {
          const share = data[at + part]! / 255;
          return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
        });
        return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
      };
      return ["#000", "#fff"].flatMap((behind) =>
        texts.map(({ box, color, text }) => {
          const area = [box.x, box.y, box.width, box.height].map((value) => Math.round(value * scale));
          const [x = 0, y = 0, wide = 1, high = 1] = area;
          const read = () => context.getImageData(x, y, wide, high).data;
          context.fillStyle = behind;
          context.fillRect(0, 0, canvas.width, canvas.height);
          context.drawImage(image, 0, 0);
          const below = read();
          context.fillStyle = color;
          context.fillRect(x, y, wide, high);
          const ink = read();
          // Ignore the worst one percent of the pixels, because they can belong to an icon or an edge.
          const contrasts: number[] = [];
          for (let at = 0; at < ink.length; at += 4) {
            const [one, other] = [light(ink, at) + 0.05, light(below, at) + 0.05];
            contrasts.push(Math.max(one, other) / Math.min(one, other));
          }
          contrasts.sort((one, other) => one - other);
          return { text, contrast: contrasts[Math.floor(contrasts.length / 100)]! };
        }),
      );
    },
    { ground, texts, width: WIDTH },
  );
  await page.close();
  return results.reduce((worst, each) => (each.contrast < worst.contrast ? each : worst));
}

export async function main(): Promise<void> {
  const browser = await chromium.launch({ executablePath: requireChromium() });
  let application: Application | undefined;
  try {
    for (const { id, name } of catalog.themes) {
      mkdirSync(`${FOLDER}/${id}`, { recursive: true });
      const look = LOOKS[id];
      if (look) await writeThemeFile(browser, id, name, look);
    }
    await build();
    application = await startApplication();
    for (const { id, screenshot, thumbnail } of catalog.themes) {
      const shown = await photograph(browser, application, id);
      const layers = [drawing("forsted/desktop"), shown];
      const size = { width: WIDTH, height: HEIGHT };
      for (const path of [screenshot, thumbnail]) {
        const format = ({ ".jpg": "image/jpeg", ".png": "image/png" } as const)[extname(path)] ?? "image/webp";
        writeFileSync(`${FOLDER}/${path}`, bytesOf(await paint(browser, layers, size, format, 30)));
      }
    }
  } finally {
    await application?.remove();
    await browser.close();
  }
}
