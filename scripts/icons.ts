/**
 * `node scripts/run.mjs icons`: draws the icon files of the desktop application. Run this after changing
 * `desktop/assets/drawings/`. The results are committed, so that builds don't need a browser for them.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { type Browser, chromium } from "playwright";
import { requireChromium } from "./chromium.ts";

const ASSETS = "desktop/assets";
/** The drawing has a margin, as macOS requires. Windows shows icons smaller, so the icon should fill the picture. */
const PLATE = "96 96 832 832";

const ICO_SIZES = [16, 20, 24, 32, 40, 48, 64, 256];
/**
 * The names of entries in the file and their size in pixels. The same picture is used for normal and high-resolution
 * displays.
 */
const ICNS_ENTRIES: [string, number][] = [
  ["ic11", 32],
  ["ic12", 64],
  ["ic07", 128],
  ["ic08", 256],
  ["ic13", 256],
  ["ic09", 512],
  ["ic14", 512],
  ["ic10", 1024],
];

async function draw(browser: Browser, name: string, size: number, viewBox?: string): Promise<Buffer> {
  let svg = readFileSync(`${ASSETS}/drawings/${name}.svg`, "utf8");
  if (viewBox) svg = svg.replace(/viewBox="[^"]*"/, `viewBox="${viewBox}"`);
  const page = await browser.newPage({ viewport: { width: size, height: size } });
  await page.setContent(`<style>body{margin:0}svg{display:block;width:${size}px;height:${size}px}</style>${svg}`);
  const png = await page.screenshot({ omitBackground: true });
  await page.close();
  return png;
}

/** Returns an .ico file: a directory with 16 bytes per entry, then the pictures. */
function ico(pictures: { size: number; png: Buffer }[]): Buffer {
  const head = Buffer.alloc(6 + 16 * pictures.length);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(pictures.length, 4);
  let offset = head.length;
  pictures.forEach(({ size, png }, index) => {
    const entry = 6 + 16 * index;
    // 256 is written as 0.
    head.writeUInt8(size % 256, entry);
    head.writeUInt8(size % 256, entry + 1);
    head.writeUInt16LE(1, entry + 4);
    head.writeUInt16LE(32, entry + 6);
    head.writeUInt32LE(png.length, entry + 8);
    head.writeUInt32LE(offset, entry + 12);
    offset += png.length;
  });
  return Buffer.concat([head, ...pictures.map(({ png }) => png)]);
}

/** Returns an .icns file: each entry consists of its name, its length including this header, and its content. */
function icns(pictures: { type: string; png: Buffer }[]): Buffer {
  const part = (type: string, content: Buffer) => {
    const head = Buffer.from(`${type}\0\0\0\0`, "latin1");
    head.writeUInt32BE(head.length + content.length, 4);
    return Buffer.concat([head, content]);
  };
  return part("icns", Buffer.concat(pictures.map(({ type, png }) => part(type, png))));
}

export async function main(): Promise<void> {
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    for (const name of ["dovenix-tray-light-mode", "dovenix-tray-dark-mode"]) {
      writeFileSync(`${ASSETS}/${name}.png`, await draw(browser, name, 36));
    }
    for (const name of ["dovenix", "dovenix-dev"]) {
      writeFileSync(`${ASSETS}/${name}.png`, await draw(browser, name, 512));
      const entries = ICNS_ENTRIES.map(async ([type, size]) => ({ type, png: await draw(browser, name, size) }));
      writeFileSync(`${ASSETS}/${name}.icns`, icns(await Promise.all(entries)));
    }
    const pictures = ICO_SIZES.map(async (size) => ({ size, png: await draw(browser, "dovenix", size, PLATE) }));
    writeFileSync(`${ASSETS}/dovenix.ico`, ico(await Promise.all(pictures)));
  } finally {
    await browser.close();
  }
}
