import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { refreshFilterRules } from "./filter-rules.ts";
import "../../core/styles/base.css";
import "../panels/panel.css";
import type { AccountSettings } from "../../../shared/protocol/index.ts";
import { installBookmarks } from "../../bookmarks/bookmarks-namespace.ts";
import { account } from "../../server/state/index.ts";
import { createBackgroundImageLoader } from "./background-image-loader.ts";
import { installLook } from "./display-settings.ts";
import { clearFilterRules, setFilterRule } from "./filter-rules.ts";
import { applyAccountDisplaySettings } from "./index.ts";

installBookmarks();
installLook();

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;

beforeEach(() => {
  document.body.innerHTML = `
    <div id="backgroundPreload"></div><div id="background"></div>
    <header id="header"></header><div id="menuStack"><section class="menuList">Text</section></div>`;
  Object.assign(find("#menuStack"), { scrollPort: find("#menuStack") });
});
afterEach(() => {
  account.setUnloading();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("combines filters in the order in which they were first set, also for elements that are added later", () => {
  setFilterRule(".menuList", "brightness", "80%");
  setFilterRule(".menuList", "blur", "4px");
  setFilterRule(".menuList", "brightness", "90%");
  expect(find(".menuList").style.filter).toBe("brightness(90%) blur(4px)");
  find("#menuStack").append(
    find(".menuList").cloneNode(),
    Object.assign(document.createElement("p"), { className: "menuList" }),
  );
  refreshFilterRules();
  expect(find("p.menuList").style.filter).toBe("brightness(90%) blur(4px)");
  clearFilterRules(".menuList", "brightness");
  expect(find("p.menuList").style.filter).toBe("blur(4px)");
  clearFilterRules(".menuList", "blur");
  expect(find(".menuList").style.filter).toBe("");
});

/** Returns the resulting color on the screen when colors are drawn above each other. */
function pixel(...colors: string[]): number[] {
  const canvas = new OffscreenCanvas(1, 1).getContext("2d")!;
  for (const color of colors) {
    canvas.fillStyle = color;
    canvas.fillRect(0, 0, 1, 1);
  }
  return [...canvas.getImageData(0, 0, 1, 1).data.slice(0, 3)];
}

function contrast(...colors: [number[], number[]]): number {
  const [light, dark] = colors
    .map((color) => {
      const [r, g, b] = color.map((part) => (part <= 10 ? part / 3294.6 : ((part / 255 + 0.055) / 1.055) ** 2.4));
      return 0.2126 * r! + 0.7152 * g! + 0.0722 * b!;
    })
    .sort((one, other) => other - one);
  return (light! + 0.05) / (dark! + 0.05);
}

it.each(["#ffffff", "#ffd84d", "#e5484d", "#808080", "#2f9e63", "#1f6feb", "#5b2a86", "#000000"])(
  "keeps text readable on lists in the color %s",
  (stackBackgroundColor) => {
    account.settings = { display: { stackBackgroundEnabled: 1, stackBackgroundColor } } as unknown as AccountSettings;
    applyAccountDisplaySettings();
    const { backgroundColor, color } = getComputedStyle(find(".menuList"));
    expect(pixel(backgroundColor)).toEqual(pixel(stackBackgroundColor));
    // On medium tones, neither black nor white has much more contrast.
    expect(contrast(pixel(color), pixel(backgroundColor))).toBeGreaterThan(4.2);
  },
);

it("removes an account's look from the page when the account is left", () => {
  const clean = () => document.documentElement.outerHTML.replace(/ (?:class|style)="[^"]*"/g, "");
  document.title = "Dovenix";
  const untouched = clean();
  account.name = "Anna";
  const display = {
    brightness: "light",
    backgroundBlur: "12",
    backgroundBrightness: 50,
    stackBrightness: 120,
    mixBlendMode: "multiply",
    stackTextEnabled: 1,
    "background-image": '{"full":"/a.png"}',
  };
  account.settings = { display } as unknown as AccountSettings;
  applyAccountDisplaySettings();
  expect(document.title).toBe("Anna – Dovenix");
  expect(document.documentElement.className).toContain("light");
  expect(document.body.classList).toContain("has-background-image");
  expect(find("#background").style.filter).toBe("brightness(50%) blur(12px)");
  expect(getComputedStyle(find("#background")).top).toBe("-24px");
  expect(getComputedStyle(find("#menuStack")).mixBlendMode).toBe("multiply");

  account.setUnloading();
  expect(getComputedStyle(find("#menuStack")).mixBlendMode).toBe("normal");
  expect(clean()).toBe(untouched);
  for (const element of document.querySelectorAll<HTMLElement>("html, #background, .menuList")) {
    expect([element.style.cssText, element.classList.contains("light")]).toEqual(["", false]);
  }

  // There is no picture to blend with.
  account.settings = { display: { mixBlendMode: "multiply", "background-image": "{" } } as unknown as AccountSettings;
  const done = vi.fn();
  applyAccountDisplaySettings(done);
  expect(done).toHaveBeenCalledOnce();
  expect(getComputedStyle(find("#menuStack")).mixBlendMode).toBe("normal");
});

/** Stands in for images that take time to load */
class SlowImage extends EventTarget {
  static all: SlowImage[] = [];
  src = "";
  complete = false;
  naturalWidth = 0;

  constructor() {
    super();
    SlowImage.all.push(this);
  }

  static end(address: string, type: "load" | "error"): void {
    const image = SlowImage.all.findLast(({ src }) => src === address)!;
    image.naturalWidth = type === "load" ? 10 : 0;
    image.dispatchEvent(new Event(type));
  }
}

function makeLoader() {
  SlowImage.all = [];
  vi.stubGlobal("Image", SlowImage);
  vi.useFakeTimers();
  for (const method of ["warn", "error"] as const) vi.spyOn(console, method).mockImplementation(() => {});
  const page = { isCurrent: true };
  const [background, preview] = [find("#background"), find("#backgroundPreload")];
  const loader = createBackgroundImageLoader({ background, preview, isCurrent: () => page.isCurrent });
  const shown = () =>
    [background, preview].map((layer) => layer.classList.contains("show") && layer.style.backgroundImage);
  return { ...loader, page, shown };
}

it("shows the small picture first, and loads the same picture only once", () => {
  const { set, shown } = makeLoader();
  const done = vi.fn();
  const item = { full: "full", thumb: "thumb" };
  set(item, done);
  SlowImage.end("thumb", "load");
  expect(shown()).toEqual([false, 'url("thumb")']);
  set({ ...item }, done);
  SlowImage.end("full", "load");
  expect(shown()).toEqual(['url("full")', false]);
  set(item, done);
  expect(done.mock.calls).toEqual([[true], [true], [true]]);
  expect(SlowImage.all).toHaveLength(2);
});

it("ignores a picture that was replaced, removed or is no longer needed", () => {
  const { clear, page, set, shown } = makeLoader();
  const [first, second, third] = [vi.fn(), vi.fn(), vi.fn()];
  set({ full: "first" }, first);
  set({ full: "second" }, second);
  expect(first).toHaveBeenCalledExactlyOnceWith(false);
  SlowImage.end("first", "load");
  expect(shown()).toEqual([false, false]);
  SlowImage.end("second", "load");
  clear();
  expect(second.mock.calls).toEqual([[true], [false]]);
  set({ full: "third" }, third);
  page.isCurrent = false;
  SlowImage.end("third", "load");
  expect([shown(), third.mock.calls]).toEqual([[false, false], [[false]]]);
});

it("tries to load a picture twice, then keeps the small version", () => {
  const { set, shown } = makeLoader();
  const done = vi.fn();
  set({ full: "full", thumb: "thumb" }, done);
  SlowImage.end("thumb", "load");
  vi.advanceTimersByTime(30_000 + 1000);
  SlowImage.end("full", "error");
  expect(done).toHaveBeenCalledExactlyOnceWith(false);
  expect(shown()).toEqual([false, 'url("thumb")']);
  expect(SlowImage.all.filter(({ src }) => src === "full")).toHaveLength(2);
});
