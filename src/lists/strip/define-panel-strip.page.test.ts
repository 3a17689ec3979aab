import "../../core/styles/base.css";
import "../panels/panel.css";
import "../rows/rows.css";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import { q } from "../../core/q/index.ts";
import {
  definePanelStrip,
  getColumnHapticsEnabled,
  getColumnSnapEnabled,
  type PanelStrip,
  setColumnHapticsEnabled,
  setColumnSnapEnabled,
} from "./index.ts";

const { body } = document;
let strip: PanelStrip;
let tearDown: () => void;
let vibrate: ReturnType<typeof vi.fn>;
let userActivation: { hasBeenActive: boolean };

async function setUp(width = 500): Promise<void> {
  await page.viewport(width, 800);
  body.innerHTML =
    '<dovenix-panel-strip id="menuStack" style="position: fixed; inset: 0; transition: none"></dovenix-panel-strip>';
  tearDown = definePanelStrip();
  strip = document.querySelector("dovenix-panel-strip")!;
}

beforeEach(() => {
  localStorage.clear();
  vibrate = vi.fn();
  userActivation = { hasBeenActive: true };
  const own = { vibrate: { value: vibrate }, userActivation: { value: userActivation } };
  vi.stubGlobal("navigator", Object.create(navigator, own));
});
afterEach(() => {
  tearDown();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  body.replaceChildren();
  body.removeAttribute("class");
});

const frame = () => new Promise(requestAnimationFrame);
const snaps = () => strip.hasAttribute("snap-columns");

describe("settings", () => {
  it("let the row snap only on small screens, and by default only on touch devices", async () => {
    await setUp();
    expect([snaps(), await getColumnSnapEnabled(), await getColumnHapticsEnabled()]).toEqual([false, false, true]);
    await setColumnSnapEnabled(true);
    expect([snaps(), await getColumnSnapEnabled()]).toEqual([true, true]);
    await page.viewport(800, 800);
    await expect.poll(snaps).toBe(false);
    await page.viewport(500, 800);
    await expect.poll(snaps).toBe(true);

    localStorage.clear();
    const isTouch = vi.spyOn(q, "is_touch_device").mockReturnValue(true);
    await setUp();
    expect([snaps(), strip.hasAttribute("touch")]).toEqual([true, true]);
    isTouch.mockRestore();
  });

  it("keep a new choice even if the storage returns an older one later", async () => {
    localStorage.setItem("dovenix_column_snap", "1");
    await setUp();
    window.dispatchEvent(new CustomEvent("dovenix-column-snap-change", { detail: { enabled: false } }));
    await frame();
    expect(snaps()).toBe(false);
  });

  it("stay unchanged if they can't be stored", async () => {
    await setUp();
    const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new DOMException("Full", "QuotaExceededError");
    });
    await expect(setColumnSnapEnabled(true)).rejects.toThrow();
    full.mockRestore();
    expect(snaps()).toBe(false);
  });

  it("apply reduced motion, and aren't affected by an outdated teardown", async () => {
    await setUp();
    body.classList.add("reducedMotion");
    window.dispatchEvent(new Event("dovenix-motion-change"));
    expect(strip.hasAttribute("reduced-motion")).toBe(true);
    const stale = tearDown;
    tearDown = definePanelStrip();
    stale();
    expect(q.scrollViewport()).toBe(strip.scrollPort);
    const scrolled = vi.fn();
    window.addEventListener("dovenix-viewport-scroll", scrolled);
    strip.dispatchEvent(new Event("scroll"));
    expect(scrolled).toHaveBeenCalledOnce();
    body.dispatchEvent(new Event("unload"));
    strip.dispatchEvent(new Event("scroll"));
    expect([scrolled.mock.calls.length, q.scrollViewport()]).toEqual([1, null]);
    window.removeEventListener("dovenix-viewport-scroll", scrolled);
  });
});

describe("haptics", () => {
  const ask = (pattern?: string) =>
    window.dispatchEvent(new CustomEvent("dovenix-interface-haptic", { detail: pattern && { pattern } }));

  it("play patterns only while the row snaps and they are turned on", async () => {
    await setUp();
    await frame();
    ask();
    expect(vibrate).not.toHaveBeenCalled();
    await setColumnSnapEnabled(true);
    userActivation.hasBeenActive = false;
    ask();
    expect(vibrate).not.toHaveBeenCalled();
    userActivation.hasBeenActive = true;
    for (const pattern of ["gear", "double", undefined, "toString"]) ask(pattern);
    expect(vibrate.mock.calls.map(([pattern]) => pattern)).toEqual([
      [5, 20, 5, 25, 5, 30, 5, 35, 5],
      [5, 30, 5],
      [5],
      [5],
    ]);

    vi.useFakeTimers();
    const postMessage = vi.fn();
    vi.stubGlobal("dovenixHapticsHandler", { postMessage });
    ask("gear");
    vi.advanceTimersByTime(110);
    expect([postMessage.mock.calls.length, vibrate.mock.calls.length]).toEqual([5, 4]);
    await setColumnHapticsEnabled(false);
    ask();
    expect(postMessage).toHaveBeenCalledTimes(5);
  });

  it("play when a dialog opens or closes", async () => {
    await setUp();
    body.insertAdjacentHTML("beforeend", '<div id="endtoEnd" class="open">Key</div><div class="onboarding"></div>');
    await setColumnSnapEnabled(true);
    await frame();
    const pulses = async (change: () => void) => {
      vibrate.mockClear();
      change();
      await frame();
      return vibrate.mock.calls.length;
    };
    const dialog = document.createElement("div");
    dialog.ariaModal = "true";
    dialog.textContent = "Question";
    expect(await pulses(() => body.append(dialog))).toBe(1);
    expect(await pulses(() => dialog.classList.add("other"))).toBe(0);
    expect(await pulses(() => dialog.setAttribute("data-dialog-open", "false"))).toBe(1);
    expect(await pulses(() => dialog.remove())).toBe(0);
    expect(await pulses(() => document.getElementById("endtoEnd")!.classList.remove("open"))).toBe(1);
    dialog.removeAttribute("data-dialog-open");
    expect(await pulses(() => body.querySelector(".onboarding")!.append(dialog))).toBe(0);
    expect(await pulses(() => dialog.remove())).toBe(0);
  });
});

it.each([760, 2000])("keeps a field above the on-screen keyboard (in a panel of %i px)", async (panelHeight) => {
  await setUp();
  const panel = document.createElement("section");
  panel.style.cssText = `width: 460px; height: ${panelHeight}px; transition: none`;
  panel.innerHTML = '<input style="position: absolute; bottom: 120px; height: 40px"><input type="checkbox">';
  panel.style.position = "relative";
  await strip.appendPanel(panel, { mode: "instant" });
  await setColumnSnapEnabled(true);
  const field = panel.querySelector("input")!;
  const visual = Object.assign(new EventTarget(), { height: 400, width: 500, offsetTop: 0, offsetLeft: 0, scale: 1 });
  vi.stubGlobal("visualViewport", visual);
  field.focus({ preventScroll: true });
  await expect.poll(() => Math.round(field.getBoundingClientRect().top)).toBe(12);
  const scroller = strip.verticalScrollElementFor(field)!;
  expect(scroller.scrollHeight).toBeGreaterThan(panelHeight + 400);
  panel.querySelector<HTMLInputElement>("[type=checkbox]")!.focus();
  // The list ends above what covers the bottom of the window.
  await expect.poll(() => scroller.scrollHeight).toBe(Math.max(800, panelHeight + 32));
});

it("connects every list to the row from which it was opened", async () => {
  await setUp(1280);
  const makeList = (top = 52) => {
    const list = document.createElement("section");
    list.className = "menuList";
    list.innerHTML = `<div style="height: ${top}px"></div><div class="listPH"></div>`;
    list.lastElementChild!.append(
      ...Array.from({ length: 40 }, () => Object.assign(document.createElement("a"), { className: "menuItem" })),
    );
    return list;
  };
  const [first, second] = [makeList(), makeList()] as const;
  const rows = first.querySelectorAll(".menuItem");
  rows[3]!.classList.add("selected");
  await strip.insertPanels([first, second], "instant", false);
  const thread = () => second.style.getPropertyValue("--thread-from");
  const row = (index: number) => `${52 + 46.5 * (index + 0.5)}px`;
  await expect.poll(thread).toBe(row(3));
  expect(getComputedStyle(second, "::before").height).toBe(`${52 + 46.5 * 3.5 - 34}px`);
  rows[0]!.before(rows[10]!);
  await expect.poll(thread).toBe(row(4));
  rows[3]!.classList.remove("selected");
  await expect.poll(thread).toBe("");
  rows[5]!.classList.add("selected");
  await expect.poll(thread).toBe(row(6));

  // A sticky list stays in view while the row scrolls away.
  body.classList.add("sticky");
  second.style.cssText += "position: sticky; top: 8px; height: 300px";
  strip.viewport.scrollTop = 100;
  await expect.poll(thread).toBe(`${52 + 46.5 * 6.5 - 100}px`);
  strip.viewport.scrollTop = 600;
  await expect.poll(thread).toBe("");
  // Lists that aren't sticky scroll together with the row.
  body.classList.remove("sticky");
  strip.dispatchEvent(new Event("scroll"));
  expect(thread()).toBe(row(6));
});
