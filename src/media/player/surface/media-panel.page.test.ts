import "../../../core/styles/base.css";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import "../../embeds/embeds.css";
import filmAddress from "../../row/film.mp4?url";
import { MediaPanel, type MediaPanelOptions } from "./media-panel.ts";

const KEY = "dovenix_media_panel_placement";
const RESERVE = "--media-panel-reserve";

let host: HTMLElement;
let list: HTMLElement;
let row: HTMLElement;
let panel: MediaPanel;

const frame = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
const box = (element: Element = host) => {
  const { height, width, x, y } = element.getBoundingClientRect();
  return [x, y, width, height].map(Math.round);
};
const reserve = () => document.documentElement.style.getPropertyValue(RESERVE);
const part = (name: string) => host.querySelector<HTMLElement>(`.media-panel-${name}`)!;

function open(options: MediaPanelOptions = {}): MediaPanel {
  panel?.destroy();
  host = document.createElement("div");
  host.className = "media-surface";
  document.body.append(host);
  panel = new MediaPanel(host, { storage: localStorage, ...options });
  host.insertAdjacentHTML("beforeend", "<div class='linkDetailsEmbed'><iframe srcdoc='<p>Film'></iframe></div>");
  return panel;
}

const point = (type: string, clientX: number, clientY: number) =>
  new PointerEvent(type, { bubbles: true, button: 0, clientX, clientY, pointerId: 1 });

function drag(handle: HTMLElement, x: number, y: number): void {
  handle.setPointerCapture = () => {};
  for (const [type, at] of [
    ["pointerdown", 0],
    ["pointermove", 1],
    ["pointerup", 1],
  ] as const) {
    handle.dispatchEvent(point(type, 300 + at * x, 300 + at * y));
  }
}

beforeEach(async () => {
  await page.viewport(1000, 700);
  localStorage.clear();
  document.body.className = "reducedMotion";
  document.body.innerHTML = `<div id="list" style="position:absolute; left:20px; top:20px; width:300px; height:200px; overflow:auto">
    <div id="row" style="height:150px"></div><div style="height:900px"></div></div>`;
  list = document.querySelector("#list")!;
  row = document.querySelector("#row")!;
  open();
});
afterEach(() => panel.destroy());

describe("player in its row", () => {
  it("keeps playing while it is taken out of the list and put back", async () => {
    panel.attach(row);
    const player = host.querySelector("iframe")!;
    await vi.waitFor(() => expect(player.contentDocument!.body.textContent).toBe("Film"));
    const page = player.contentWindow!;
    Object.assign(page, { played: true });
    expect([host.parentElement, row.parentElement!.className]).toEqual([row, "media-slot"]);

    panel.retain(true);
    expect([host.parentElement, box()]).toEqual([document.body, [20, 20, 300, 150]]);
    panel.pin(true);
    expect([host.className, row.parentElement!.clientHeight]).toEqual(["media-surface media-floating floating", 0]);
    panel.pin(false);
    panel.retain(false);
    expect([host.parentElement, host.getAttribute("style")]).toEqual([row, ""]);
    expect(player.contentWindow).toHaveProperty("played", true);
  });

  it("keeps the video's native controls when it is taken out of the list", async () => {
    const film = document.createElement("video");
    Object.assign(film, { controls: true, src: filmAddress });
    film.style.cssText = "width:300px; height:150px";
    host.querySelector(".linkDetailsEmbed")!.replaceChildren(film);
    panel.attach(row);
    // The video lasts one second.
    film.playbackRate = 0.1;
    film.muted = true;
    await film.play();
    panel.retain(true);
    // The middle of the progress bar
    await userEvent.click(film, { position: { x: 150, y: 128 } });
    await expect.poll(() => film.currentTime).toBeGreaterThan(0.4);
  });

  it("follows its row, clipped to the visible part of the list, and hides when the row is removed", async () => {
    panel.attach(row);
    panel.retain(true);
    list.scrollTop = 60;
    await frame();
    expect([box(), host.style.clipPath]).toEqual([[20, -40, 300, 150], "inset(60px 0px 0px)"]);
    list.scrollTop = 400;
    await frame();
    expect(host.style.visibility).toBe("hidden");
    list.scrollTop = 0;
    await frame();
    expect(host.style.visibility).toBe("visible");
    const glide = list.animate({ translate: ["0px", "90px"] }, { duration: 100, fill: "forwards" });
    await glide.finished;
    await frame();
    expect(box()).toEqual([110, 20, 300, 150]);
    row.remove();
    await frame();
    expect([host.style.visibility, host.isConnected]).toEqual(["hidden", true]);
  });

  it("restores the row as it was", () => {
    panel.attach(row);
    panel.destroy();
    expect([row.parentElement, host.isConnected, document.querySelector(".media-slot")]).toEqual([list, false, null]);
  });
});

describe("floating player", () => {
  it("is moved and resized with pointer and keyboard, and remembers its position", async () => {
    panel.pin(true);
    const [x, y, width, height] = box() as [number, number, number, number];
    drag(part("handle"), -100, -50);
    await frame();
    expect(box()).toEqual([x - 100, y - 50, width, height]);
    for (let press = 0; press < 4; press++) {
      part("handle").dispatchEvent(new KeyboardEvent("keydown", { key: "ArrowRight", bubbles: true }));
    }
    const [left, top, size] = box(part("resize")) as [number, number, number];
    expect(document.elementFromPoint(left + size / 2, top + size / 2)).toBe(part("resize"));
    drag(part("resize"), 40, -2000);
    await frame();
    expect(box()).toEqual([x - 36, y - 50, width + 40, 204]);
    open().pin(true);
    expect(box()).toEqual([x - 36, y - 50, width + 40, 204]);
  });

  it("is kept inside the window and beside open dialogs, but remembers its chosen position", async () => {
    localStorage.setItem(KEY, JSON.stringify({ x: -50, y: 20, width: 300, height: 204 }));
    open().pin(true);
    expect(box()).toEqual([12, 20, 300, 204]);
    document.body.insertAdjacentHTML(
      "beforeend",
      `<div class="promptWindowBackDrop" role="dialog" style="position:fixed; inset:0"><div class="promptWindowInner"
        style="position:absolute; left:0; top:0; width:200px; height:100px; max-width:none"></div></div>`,
    );
    await frame();
    expect(box()).toEqual([12, 108, 300, 204]);
    document.querySelector(".promptWindowBackDrop")!.remove();
    await frame();
    expect([box()[1], JSON.parse(localStorage.getItem(KEY)!).x]).toEqual([20, -50]);
  });

  it("can only change its width if the player has a fixed height", async () => {
    open({ fixedHeight: 152 }).pin(true);
    const [, , width] = box() as [number, number, number];
    drag(part("resize"), 30, 90);
    await frame();
    expect(box().slice(2)).toEqual([width + 30, 196]);
  });

  it("reports the area it covers at the bottom until it ends", () => {
    panel.pin(true);
    expect(reserve()).toBe(`${innerHeight - box()[1]!}px`);
    panel.destroy();
    expect(reserve()).toBe("");
  });

  it("reports once per frame that there isn't enough room", async () => {
    const onUnavailable = vi.fn(() => panel.pin(true));
    open({ minWidth: innerWidth, onUnavailable }).pin(true);
    panel.pin(true);
    expect(onUnavailable).not.toHaveBeenCalled();
    await frame();
    expect(onUnavailable).toHaveBeenCalledTimes(1);
    panel.pin(false);
    panel.pin(true);
    await frame();
    expect(onUnavailable).toHaveBeenCalledTimes(2);
  });

  it("ignores invalid positions", () => {
    localStorage.setItem(KEY, JSON.stringify({ x: "a", y: 0, width: 0, height: 9 }));
    vi.spyOn(console, "warn").mockImplementation(() => {});
    open().pin(true);
    const first = box();
    localStorage.setItem(KEY, "{");
    open().pin(true);
    expect([first[2], box(), vi.mocked(console.warn).mock.calls.length]).toEqual([356, first, 1]);
  });

  it("reverses the animation when it is quickly shown and hidden", async () => {
    document.body.className = "motionPreferenceOn";
    const eye = { attached: true, eyeToggle: true };
    panel.attach(row);
    panel.pin(true, eye);
    const fade = () => host.getAnimations()[0]!;
    await fade().ready;
    fade().currentTime = 110;
    panel.pin(false, eye);
    const { duration } = fade().effect!.getTiming();
    expect([Math.round(Number(duration)), panel && host.parentElement]).toEqual([110, document.body]);
    fade().finish();
    await vi.waitFor(() => expect(host.parentElement).toBe(row));
    expect(getComputedStyle(host).opacity).toBe("1");
  });
});

it("fills the small window, and dragging it moves the window", () => {
  const phases: string[] = [];
  Object.assign(globalThis, { dovenixDesktop: { dragMediaWindow: (phase: string) => phases.push(phase) } });
  document.body.classList.add("media-desktop-compact");
  open({ isCompact: () => true }).pin(true);
  drag(part("handle"), 10, 10);
  drag(part("resize"), 10, 10);
  expect([box(), part("resize").hidden, phases]).toEqual([
    [0, 0, innerWidth, innerHeight],
    true,
    ["start", "move", "end"],
  ]);
  Reflect.deleteProperty(globalThis, "dovenixDesktop");
});
