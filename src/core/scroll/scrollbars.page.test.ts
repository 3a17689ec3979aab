import "../styles/base.css";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { attachInlineScrollbar, installScrollViewport } from "./index.ts";

const { body } = document;
let area: HTMLElement;
let content: HTMLElement;

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Long enough to render after a change of the layout */
async function frames(): Promise<void> {
  for (let count = 0; count < 3; count++) await new Promise(requestAnimationFrame);
}

/** A mouse event at a position in the window */
function mouse(type: string, x: number, y: number, target: EventTarget = body, buttons = 1): MouseEvent {
  const event = new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y, buttons });
  target.dispatchEvent(event);
  return event;
}

beforeEach(() => {
  area = body.appendChild(document.createElement("main"));
  content = area.appendChild(document.createElement("div"));
  content.style.cssText = "height: 3000px; transition: none";
});
afterEach(() => {
  body.dispatchEvent(new Event("unload"));
  body.replaceChildren();
  body.removeAttribute("class");
});

describe("page viewport", () => {
  const thumb = () => find(".bookmark-manager-scrollbar-y .bookmark-manager-scrollbar-thumb").getBoundingClientRect();
  const track = () => find(".bookmark-manager-scrollbar-y");

  it("replaces the window while it is installed, and only one at a time", async () => {
    const uninstallFirst = installScrollViewport(area);
    const other = body.appendChild(document.createElement("div"));
    const uninstall = installScrollViewport(other);
    uninstallFirst();
    expect([window.__dovenixScrollViewport, window.__dovenixScrollViewportBleed]).toEqual([other, 30]);
    expect([area.className, other.className]).toEqual(["", "bookmark-manager-scroll-viewport"]);
    expect(document.querySelectorAll(".bookmark-manager-scrollbar")).toHaveLength(2);
    uninstall();
    expect("__dovenixScrollViewport" in window || "__dovenixScrollViewportBleed" in window).toBe(false);
    expect([other.className, document.querySelectorAll(".bookmark-manager-scrollbar").length]).toEqual(["", 0]);
    expect(installScrollViewport()).toBeTypeOf("function");
  });

  it("has a scrollbar for each axis that scrolls, and can be scrolled to its end", async () => {
    installScrollViewport(area);
    await frames();
    expect(find(".bookmark-manager-scrollbar-x").className).toContain("is-hidden");
    expect(thumb().height).toBe(Math.round((track().offsetHeight * innerHeight) / 3000));
    const scrolled = vi.fn();
    window.addEventListener("dovenix-viewport-scroll", scrolled, { once: true });
    area.scrollTop = 9999;
    await frames();
    expect(scrolled).toHaveBeenCalledOnce();
    expect(content.getBoundingClientRect().bottom).toBe(innerHeight);
    expect(thumb().bottom).toBe(track().getBoundingClientRect().bottom);
    expect(body.className).toBe("bookmark-manager-scrollbar-scrolling");
    await wait(850);
    expect(body.className).toBe("");

    content.style.height = `${innerHeight + 1}px`;
    await frames();
    expect(track().className).toContain("is-hidden");
    mouse("mousedown", innerWidth - 5, 100, track());
    expect(body.className).not.toContain("dragging");
    content.style.height = `${innerHeight + 2}px`;
    await frames();
    expect(track().className).not.toContain("is-hidden");
    expect(body.className).toContain("bookmark-manager-scrollbar-growing");
  });

  it("follows the thumb wherever the pointer goes", async () => {
    installScrollViewport(area);
    await frames();
    const { height, top } = thumb();
    const travel = track().offsetHeight - height;
    expect(mouse("mousedown", innerWidth - 5, top + 10, track()).defaultPrevented).toBe(true);
    expect([area.scrollTop, body.className]).toEqual([
      0,
      "bookmark-manager-scrollbar-dragging bookmark-manager-scrollbar-near",
    ]);
    mouse("mousemove", 50, top + 10 + travel / 2);
    expect(area.scrollTop).toBeCloseTo((3000 - innerHeight) / 2, -1);
    mouse("mousemove", 50, -500);
    expect(area.scrollTop).toBe(0);
    mouse("mousemove", 50, 99_999);
    expect(area.scrollTop).toBe(3000 - innerHeight);
    const clicked = vi.fn();
    body.addEventListener("click", clicked, { once: true });
    mouse("mouseup", 50, 300);
    mouse("click", 50, 300);
    expect(clicked).not.toHaveBeenCalled();
    mouse("mousemove", 50, 0);
    expect(area.scrollTop).toBe(3000 - innerHeight);
    expect(body.className).not.toMatch(/near|dragging/);

    // Pressing outside the thumb centers it on the pointer.
    mouse("mousedown", innerWidth - 5, top + travel / 2, track());
    await frames();
    expect(thumb().top + height / 2).toBeCloseTo(top + travel / 2, -1);
    mouse("mousemove", 50, 0, body, 0);
    expect(body.className).not.toContain("dragging");
  });

  it("shows its scrollbars when the pointer stays at the edge", async () => {
    installScrollViewport(area);
    await frames();
    const isNear = () => body.classList.contains("bookmark-manager-scrollbar-near");
    for (let count = 0; count < 3; count++) {
      mouse("mousemove", innerWidth - 20, 200 + count);
      await wait(200);
    }
    expect(isNear()).toBe(false);
    await wait(200);
    expect([isNear(), getComputedStyle(track()).pointerEvents]).toEqual([true, "auto"]);
    mouse("mousemove", innerWidth - 40, 200);
    expect([isNear(), getComputedStyle(track()).pointerEvents]).toEqual([false, "none"]);
  });
});

describe("scroll area in the page", () => {
  const classes = () => find(".bookmark-manager-inline-scroll").className;
  let host: HTMLElement;
  let detach: () => void;

  beforeEach(async () => {
    host = body.appendChild(document.createElement("section"));
    host.style.cssText = "width: 200px; padding: 50px 0 0; transition: none";
    host.append(area);
    area.style.cssText = "height: 300px; overflow: auto";
    detach = attachInlineScrollbar(area, "y");
    await frames();
  });

  it("has its scrollbar and its shadows along its own edge", async () => {
    const track = find(".bookmark-manager-inline-scrollbar-y").getBoundingClientRect();
    const { bottom, right, top } = area.getBoundingClientRect();
    expect([track.top, track.right, track.bottom]).toEqual([top, right, bottom]);
    expect(find(".scroll-shadow-axis-y").getBoundingClientRect().top).toBe(top);
    expect(find(".bookmark-manager-scrollbar-thumb").offsetHeight).toBe(30);
    detach();
    expect([host.className, area.className, host.childElementCount]).toEqual(["", "", 1]);
    expect(attachInlineScrollbar(null)).toBeTypeOf("function");
    expect(attachInlineScrollbar(document.createElement("p"))).toBeTypeOf("function");
  });

  it("shows its scrollbar only when the user scrolls", async () => {
    area.scrollTop = 100;
    await frames();
    expect(classes()).toBe("bookmark-manager-inline-scroll");
    expect(getComputedStyle(find(".scroll-shadow-top")).opacity).toBe("1");
    area.dispatchEvent(new WheelEvent("wheel"));
    area.scrollTop = 200;
    await frames();
    expect(classes()).toBe("bookmark-manager-inline-scroll is-scrolling");
  });

  it("is dragged exactly with the pointer in a scaled page", async () => {
    host.style.transform = "scale(0.5)";
    host.style.transformOrigin = "0 0";
    const track = find(".bookmark-manager-inline-scrollbar-y");
    const { top } = track.getBoundingClientRect();
    mouse("mousedown", 95, top + 5, track);
    // 270 pixels of travel are 135 on the screen.
    mouse("mousemove", 95, top + 5 + 60);
    expect(area.scrollTop).toBe(1200);
    mouse("mouseup", 300, 300);
    expect(classes()).toBe("bookmark-manager-inline-scroll");
  });

  it("doesn't trigger layout observers with its own elements", async () => {
    const measured = vi.spyOn(area, "scrollHeight", "get");
    await frames();
    area.scrollTop = 500;
    await frames();
    const calls = measured.mock.calls.length;
    expect(calls).toBeGreaterThan(0);
    await wait(100);
    expect(measured.mock.calls.length).toBe(calls);
  });
});
