import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../core/styles/base.css";
import "../manager/header.css";
import type { DovenixDesktop } from "../../shared/desktop/bridge.ts";
import type {
  DesktopSettings,
  DesktopWindowAppearance,
  DesktopWindowKind,
  MediaCurtainMessage,
  MediaTransitionMessage,
  WindowChromeState,
} from "../../shared/desktop/records.ts";
import { showHardMessage } from "../core/notices/index.ts";

/** What the page has sent to the main process */
const told: unknown[][] = [];
const say =
  (name: string) =>
  (...words: unknown[]) =>
    void told.push([name, ...words]);

/** What the main process sends to the page */
const main: {
  chrome(state: WindowChromeState): void;
  shown(): void;
  hiding(): void;
  curtain(message: MediaCurtainMessage): void;
  transition(message: MediaTransitionMessage): void;
} = { chrome() {}, shown() {}, hiding() {}, curtain() {}, transition() {} };
let windowKind: DesktopWindowKind = "overlay";
let subscriptions = 0;
const look: DesktopWindowAppearance = {
  enabled: true,
  mode: "transparent",
  transparency: 35,
  backgroundImageOpacity: 80,
  backdropBlur: false,
  backdropBlurAmount: 12,
  vibrancyMaterial: "hud",
};
/** The window's look as the bridge knows it. Reading the settings updates it. */
let knownLook: DesktopWindowAppearance | null = null;
const subscribe =
  <Name extends keyof typeof main>(name: Name) =>
  (callback: (typeof main)[Name]) => {
    subscriptions++;
    // Several parts of the page may subscribe to the same event.
    const before = main[name] as (news: unknown) => void;
    main[name] = ((news: unknown) => {
      before(news);
      (callback as (news: unknown) => void)(news);
    }) as (typeof main)[Name];
    return () => {};
  };

const { body, documentElement: root } = document;
const classes = () => [...body.classList].filter((name) => !name.startsWith("desktop-app")).join(" ");

let shell: typeof import("./index.ts");

beforeAll(async () => {
  vi.stubGlobal("dovenixDesktop", {
    hasMacTitlebar: true,
    onWindowChrome: subscribe("chrome"),
    getWindowKind: () => windowKind,
    getInitialAppearance: () => knownLook,
    getSettings: async () => {
      knownLook = look;
      return {} as DesktopSettings;
    },
    onOverlayShown: subscribe("shown"),
    onOverlayHiding: subscribe("hiding"),
    completeOverlayShow: say("shown"),
    completeOverlayHide: say("hidden"),
    onMediaCurtain: subscribe("curtain"),
    completeMediaCurtain: say("curtain"),
    onMediaTransition: subscribe("transition"),
    completeMediaTransition: say("transition"),
  } satisfies Partial<DovenixDesktop>);
  // Modules check for the bridge when they are loaded.
  shell = await import("./index.ts");
});

beforeEach(() => {
  told.length = 0;
  body.className = "";
  body.innerHTML = '<main id="bookmarkManagerScrollViewport"></main>';
  shell.installDesktopShell();
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it("marks the page after every change of screen, but subscribes to the window only once", async () => {
  shell.installDesktopShell();
  expect(subscriptions).toBe(7);
  for (const { classList } of [root, body]) {
    expect([...classList]).toEqual(expect.arrayContaining(["desktop", "desktop-overlay-popover"]));
    await vi.waitFor(() => expect(classList).toContain("desktop-appearance-transparent"));
  }
  expect(body.classList).toContain("chrome");
});

it("leaves room for the window's own buttons while there are any", () => {
  body.insertAdjacentHTML("beforeend", '<header id="header"></header>');
  const start = () => Number.parseInt(getComputedStyle(document.getElementById("header")!).paddingLeft, 10);
  const state = { compact: false, focused: true, fullScreen: false };
  main.chrome({ ...state, fullScreen: true });
  const without = start();
  main.chrome(state);
  expect(start()).toBeGreaterThan(without + 40);
  main.chrome({ ...state, compact: true });
  expect(start()).toBe(without);
});

it.each([
  [look, "transparent", "12px 35 0.65 0.80"],
  [{ ...look, enabled: "1", mode: "blur", backdropBlurAmount: "55.9" }, "blur", "40px 35 0.65 0.80"],
  [{ ...look, enabled: "false", backdropBlurAmount: -3 }, "solid", "0px 0 1.00 1.00"],
  [{ enabled: 1, mode: "glass", backdropBlurAmount: "much", transparency: 12.7 }, "solid", "20px 12 0.88 1.00"],
  [null, "solid", "20px 0 1.00 1.00"],
])("shows the look %j", (appearance, mode, variables) => {
  shell.applyDesktopPageAppearance(appearance);
  for (const { classList } of [root, body]) {
    const modes = [...classList].filter((name) => name.startsWith("desktop-appearance-"));
    expect(modes).toEqual([`desktop-appearance-${mode}`]);
  }
  const names = ["backdrop-blur", "window-transparency", "background-opacity", "background-image-opacity"];
  expect(names.map((name) => body.style.getPropertyValue(`--desktop-${name}`)).join(" ")).toBe(variables);
});

it.each([
  ["windowed", "solid"],
  ["overlay", "transparent"],
] as const)(
  "makes the %s page on Windows look %s, because only a window without a frame is transparent",
  (kind, mode) => {
    vi.spyOn(navigator, "userAgent", "get").mockReturnValue("Mozilla/5.0 (Windows NT 10.0; Win64; x64)");
    windowKind = kind;
    shell.applyDesktopPageAppearance(look);
    windowKind = "overlay";
    expect(body.classList).toContain(`desktop-appearance-${mode}`);
  },
);

describe("overlay", () => {
  beforeEach(() => {
    vi.useFakeTimers();
    body.className = "";
  });

  it("moves its page in, blocks clicks during the animation, and reports its end", () => {
    main.shown();
    expect(classes()).toBe("desktop-overlay-open-effect desktop-overlay-input-blocked");
    expect(document.elementFromPoint(5, 5)).toBe(body);
    vi.advanceTimersByTime(500);
    expect(classes()).toBe("desktop-overlay-open-effect");
    expect(told).toEqual([]);
    vi.advanceTimersByTime(500);
    expect(classes()).toBe("");
    expect(told).toEqual([["shown"]]);
  });

  it("cancels the hide effect when it is shown again, even if motion has been turned off since", () => {
    main.hiding();
    vi.advanceTimersByTime(999);
    body.classList.add("reducedMotion");
    main.shown();
    vi.advanceTimersByTime(5000);
    expect(classes()).toBe("reducedMotion");
    expect(told).toEqual([]);
    body.classList.remove("reducedMotion");
    main.hiding();
    vi.advanceTimersByTime(1000);
    expect(told).toEqual([["hidden"]]);
  });

  it("closes a notice when it hides, because Escape wouldn't close it there", () => {
    showHardMessage("Changes could not be saved.");
    main.hiding();
    expect(document.querySelector(".show > #hard_message")).toBeNull();
  });
});

describe("window that becomes the player", () => {
  const ends = vi.fn();
  beforeEach(() => {
    vi.useFakeTimers();
    body.className = "motionPreferenceOn";
    ends.mockClear();
    window.addEventListener("dovenix-media-transition-end", ends);
  });
  afterEach(() => window.removeEventListener("dovenix-media-transition-end", ends));

  it("goes through its steps and confirms each", () => {
    main.transition({ id: 1, phase: "prepare" });
    main.transition({ id: 2, phase: "prepare" });
    expect(ends).toHaveBeenCalledTimes(1);
    main.transition({ id: 1, phase: "layout" });
    expect(classes()).toBe("motionPreferenceOn media-window-transition");
    main.transition({ id: 2, phase: "layout" });
    expect(getComputedStyle(body).opacity).toBe("0");
    vi.advanceTimersByTime(100);
    main.transition({ id: 2, phase: "in" });
    expect(classes()).toBe("motionPreferenceOn media-window-transition media-window-enter");
    vi.advanceTimersByTime(500);
    expect(classes()).toBe("motionPreferenceOn");
    expect(ends).toHaveBeenCalledTimes(2);
    const answers = [
      [1, "prepare"],
      [2, "prepare"],
      [2, "layout"],
      [2, "in"],
    ];
    expect(told).toEqual(answers.map(([id, phase]) => ["transition", id, phase, false]));
  });

  it("doesn't wait when it replaces the empty player, or when motion is turned off", () => {
    main.transition({ id: 3, phase: "prepare" });
    main.transition({ id: 3, phase: "layout", replaceEmpty: true });
    expect(classes()).toBe("motionPreferenceOn media-window-transition");
    main.transition({ id: 3, phase: "in", replaceEmpty: true });
    expect(told.at(-1)).toEqual(["transition", 3, "in", false]);

    body.className = "reducedMotion";
    main.transition({ id: 4, phase: "prepare" });
    expect(told.at(-1)).toEqual(["transition", 4, "prepare", true]);
    main.transition({ id: 4, phase: "in" });
    expect(classes()).toBe("reducedMotion media-window-transition");
    vi.advanceTimersByTime(0);
    expect(told.at(-1)).toEqual(["transition", 4, "in", false]);

    told.length = 0;
    main.transition({ id: 5, phase: "prepare" });
    main.transition({ id: 5, phase: "cancel" });
    main.transition({ id: 5, phase: "in" });
    expect(told).toHaveLength(1);
  });
});

describe("curtain", () => {
  const curtain = () => [...root.classList].filter((name) => name.startsWith("media-")).join(" ");
  beforeEach(() => {
    vi.useFakeTimers();
    body.className = "motionPreferenceOn";
    main.curtain({ closed: false, instant: true });
    main.curtain({ closed: true, id: 7 });
  });
  afterEach(() => main.curtain({ closed: false, instant: true }));

  it("answers once the page has faded out, and rises when window and page have settled", () => {
    expect(curtain()).toBe("media-curtain media-curtain-closed");
    vi.advanceTimersByTime(179);
    expect(told).toEqual([]);
    vi.advanceTimersByTime(20);
    expect(told).toEqual([["curtain", 7]]);

    body.classList.add("media-stage-settling");
    main.curtain({ closed: false, instant: false });
    vi.advanceTimersByTime(1000);
    expect(curtain()).toBe("media-curtain media-curtain-closed");
    body.classList.remove("media-stage-settling");
    vi.advanceTimersByTime(60);
    expect(curtain()).toBe("media-curtain media-curtain-revealing");
    vi.advanceTimersByTime(450);
    expect(curtain()).toBe("");
  });

  it("waits for a window that changes its size, but not forever", () => {
    main.curtain({ closed: false, instant: false });
    for (let time = 0; time < 1400; time += 100) {
      window.dispatchEvent(new Event("resize"));
      vi.advanceTimersByTime(100);
    }
    expect(curtain()).toBe("media-curtain media-curtain-closed");
    for (let time = 0; time < 200; time += 100) {
      window.dispatchEvent(new Event("resize"));
      vi.advanceTimersByTime(100);
    }
    expect(curtain()).toBe("media-curtain media-curtain-revealing");
    main.curtain({ closed: false, instant: false });
    expect(curtain()).toBe("");
  });

  it("is immediate if requested, and doesn't fade when motion is turned off", () => {
    main.curtain({ closed: false, instant: true });
    expect(curtain()).toBe("");
    body.className = "reducedMotion";
    main.curtain({ closed: true, id: 8 });
    expect(getComputedStyle(body).opacity).toBe("0");
    vi.advanceTimersByTime(20);
    expect(told).toEqual([["curtain", 8]]);
  });
});

it("regards a player's canvas as painted when its picture has the right size", async () => {
  const { sharedWidgetsPainted } = await import("./shared-widgets.ts");
  expect(sharedWidgetsPainted()).toBe(true);
  body.innerHTML = '<canvas data-shared-widget="1" style="width: 160px; height: 90px"></canvas>';
  const canvas = body.querySelector("canvas")!;
  const painted = (width: number, height: number) => {
    Object.assign(canvas, { width: width * devicePixelRatio, height: height * devicePixelRatio });
    return sharedWidgetsPainted();
  };
  expect([painted(160, 90), painted(320, 180), painted(100, 56), painted(160, 120)]).toEqual([
    true,
    true,
    false,
    false,
  ]);
  canvas.hidden = true;
  expect(sharedWidgetsPainted()).toBe(true);
});

describe("scrollbar of pages beside the manager on macOS", () => {
  const track = () => document.querySelector<HTMLElement>(".desktop-page-scrollbar");
  const open = (markup: string) => {
    vi.spyOn(navigator, "userAgent", "get").mockReturnValue("Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)");
    body.innerHTML = markup;
    shell.installDesktopShell();
  };
  afterEach(() => {
    vi.restoreAllMocks();
    root.classList.remove("desktop-mac");
    body.className = "";
    shell.installDesktopShell();
    expect(track()).toBeNull();
  });

  it.each([
    ["the body", '<main style="height: 5000px"></main>', () => body],
    ["the document", '<main class="documentScroll" style="height: 5000px"></main>', () => root],
  ])("scrolls %s, and its thumb can be dragged", async (_name, markup, scroller) => {
    open(markup);
    await vi.waitFor(() => expect(track()!.classList).not.toContain("is-hidden"));
    scroller().scrollTop = 100;
    await vi.waitFor(() => expect(body.classList).toContain("desktop-page-scrollbar-scrolling"));
    await vi.waitFor(() => expect(getComputedStyle(track()!).opacity).toBe("1"));
    const { bottom, right } = track()!.getBoundingClientRect();
    expect([innerWidth - right, innerHeight - bottom]).toEqual([0, 14]);

    const press = (type: string, clientY: number) =>
      track()!.dispatchEvent(
        new MouseEvent(type, { bubbles: true, cancelable: true, clientX: right - 6, clientY, buttons: 1 }),
      );
    press("mousedown", bottom);
    expect(scroller().scrollTop).toBe(scroller().scrollHeight - scroller().clientHeight);
    press("mousemove", 0);
    expect(scroller().scrollTop).toBe(0);
    expect(document.elementFromPoint(20, 20)!.id).toBe("desktopPageScrollbarLayer");
    press("mouseup", 0);
    expect(body.classList).not.toContain("desktop-page-scrollbar-dragging");
  });

  it("is missing if everything fits, and in the manager", async () => {
    open("<main>Short</main>");
    await vi.waitFor(() => expect(track()!.classList).toContain("is-hidden"));
    await userEvent.hover(body, { position: { x: innerWidth - 5, y: 50 } });
    await new Promise((resolve) => setTimeout(resolve, 400));
    expect(body.classList).not.toContain("desktop-page-scrollbar-near");
    open('<main id="bookmarkManagerScrollViewport"></main>');
    expect(track()).toBeNull();
  });
});
