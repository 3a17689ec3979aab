import { afterEach, beforeEach, expect, it, onTestFinished, vi } from "vitest";
import "../../core/styles/base.css";
import type { AccountSettings } from "../../../shared/protocol/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { forward } from "../../core/routing/router.ts";
import { listHooks } from "../../lists/index.ts";
import { item, openLists } from "../../lists/lists-fixture.ts";
import { mediaRowEntries, setPlayerUse } from "../../media/embeds/index.ts";
import type { MediaRowEntry } from "../../media/types/index.ts";
import markup from "../../pages/index/index.html?raw";
import { installServerMembers } from "../../server/requests/q-members.ts";
import { AppState } from "../../server/state/app-state.ts";
import type { BookmarksState } from "../../server/state/bookmarks-state.ts";
import { showCollection } from "./index.ts";

installServerMembers();

installPagePlugins();

vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));

const state = AppState.bookmarks as BookmarksState;
const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const HOSTILE = `<img src="x" onerror="document.title = 'run'">`;

let visit: AbortController;
/** The server's next answer, and what was requested */
let answer: Record<string, unknown>;
const asked: Record<string, string>[] = [];

beforeEach(() => {
  asked.length = 0;
  vi.spyOn(globalThis, "fetch").mockImplementation(async (_address, { body } = {}) => {
    asked.push(Object.fromEntries(new URLSearchParams(String(body))));
    return Response.json(answer);
  });
});
afterEach(() => {
  visit.abort();
  state.setUnloading();
  document.body.dispatchEvent(new Event("unload"));
  vi.useRealTimers();
  vi.restoreAllMocks();
  localStorage.clear();
});

/** Opens a collection with these settings, like the page does. */
async function visitCollection(settings: Partial<AccountSettings>, more: Partial<BookmarksState> = {}): Promise<void> {
  visit = new AbortController();
  await openLists([item(1, 0, 1)], { layout: "public" });
  document.body.innerHTML = markup;
  Object.assign(state, {
    url: () => `${location.origin}/w/garden`,
    name: HOSTILE,
    icon: "",
    web_feed_description: HOSTILE,
    web_feed_admin: "false",
    user: null,
    settings: { config: {}, ui: {}, ...settings },
    ...more,
  });
  showCollection(visit.signal);
}

it("shows the texts of another user's collection as they are", async () => {
  const branding = { enabled: 1, wordmark: HOSTILE, links: `${HOSTILE}, https://a.example/?${HOSTILE}` };
  await visitCollection({ branding, kiosk: { attractMessage: HOSTILE } });
  const head = listHooks.makeHead!();
  document.body.append(head);
  expect(head.querySelector<HTMLInputElement>(".accountUsername")).toMatchObject({ value: HOSTILE, readOnly: true });
  expect(head.querySelector<HTMLTextAreaElement>("textarea")!.value).toBe(HOSTILE);
  for (const selector of [".brandingWordmark", ".brandingLinks a", "#publicKioskAttractMessage"]) {
    expect(find(selector).textContent).toBe(HOSTILE);
  }
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([document.querySelectorAll('[src="x"]').length, document.title]).toEqual([0, `${HOSTILE} – Dovenix`]);
});

it("lets administrators edit its header, and others request permission", async () => {
  await visitCollection({}, { web_feed_admin: "true", web_feed_id: 7 });
  document.body.append(listHooks.makeHead!());
  answer = { success: "true" };
  const title = find<HTMLInputElement>(".accountUsername");
  title.value = "Garden";
  title.dispatchEvent(new Event("change"));
  await vi.waitFor(() => expect(asked).toEqual([expect.objectContaining({ proc: "web_feed_title", value: "Garden" })]));
  expect(document.title).toBe("Garden – Dovenix");
  const description = find<HTMLTextAreaElement>(".collectionDescription");
  description.value = "";
  description.dispatchEvent(new Event("change"));
  await vi.waitFor(() => expect(asked.at(-1)).toMatchObject({ proc: "web_feed_description", value: "" }));
  expect(document.querySelector(".requestAccess")).toBeNull();

  visit.abort();
  await visitCollection({}, { request_write: "true" });
  document.body.append(listHooks.makeHead!());
  find(".requestAccess").click();
  // A disabled button would lose the focus.
  expect(find(".requestAccess:enabled").ariaBusy).toBe("true");
  await vi.waitFor(() => expect(forward).toHaveBeenCalledWith("/accounts#public-access"));
  expect(Object.values(localStorage).join()).toContain("/w/garden");
});

it("limits the owner's look, and prefers the visitor's own brightness", async () => {
  localStorage.setItem("dovenix_brightness", "light");
  const display = {
    brightness: "dim",
    cornerRadius: "99",
    backgroundBlur: 80,
    backgroundBrightness: 0,
    stackBrightness: 100,
    mixBlendMode: "overlay",
  };
  await visitCollection({ display });
  const { classList, style } = document.documentElement;
  expect(find("#menuStack").style.getPropertyValue("--list-mix")).toBe("overlay");
  expect([classList.contains("light"), classList.contains("dim")]).toEqual([true, false]);
  expect(style.getPropertyValue("--sheet-radius")).toBe("30px");
  expect(find("#background").style.filter).toBe("blur(49px)");
  state.web_feed_admin = "true";
  state.applyPublicDisplaySettings!();
  expect([classList.contains("light"), classList.contains("dim")]).toEqual([false, true]);
  visit.abort();
  state.setUnloading();
  expect([classList.contains("dim"), style.cssText]).toEqual([false, expect.not.stringMatching(/radius|dim|surface/)]);
});

it("doesn't cover search results with the branding", async () => {
  await visitCollection({ branding: { enabled: 1, wordmark: "Garden" } });
  const isShown = () => find("#publicBranding").checkVisibility({ visibilityProperty: true });
  expect(isShown()).toBe(true);
  document.body.classList.add("searchMode");
  expect(isShown()).toBe(false);
  document.body.classList.remove("searchMode");
});

it("shows only the QR code of the latest settings", async () => {
  await visitCollection({ branding: { qrEnabled: 1, qrTarget: "custom", qrCustomUrl: "https://old.example" } });
  state.settings.branding["qrCustomUrl"] = "https://new.example";
  state.applyPublicBranding!();
  const code = find<HTMLAnchorElement>("#publicQrCode");
  expect(code.hidden).toBe(true);
  await vi.waitFor(() => expect(code.hidden).toBe(false));
  expect(code.href).toBe("https://new.example/");
  const { src } = code.querySelector("img")!;
  state.settings.branding["qrCustomUrl"] = "javascript:alert(1)";
  state.applyPublicBranding!();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([code.hidden, src.startsWith("data:image/svg+xml")]).toEqual([true, true]);
});

const KIOSK = { enabled: 1, autoActivate: 1, dimEnabled: 1, dimAfter: "5", attractEnabled: "true", attractAfter: 20 };
const kioskClasses = () =>
  ["kiosk-activated", "kiosk-dimmed", "kiosk-attract"].map((name) => document.body.classList.contains(name));

it("dims a kiosk and shows its invitation when nobody uses it, and wakes up when somebody does", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true });
  await visitCollection({ kiosk: { ...KIOSK, dimLevel: 120 } });
  document.dispatchEvent(new PointerEvent("pointerdown"));
  expect(kioskClasses()).toEqual([true, false, false]);
  expect(document.documentElement.style.getPropertyValue("--kiosk-dim")).toBe("0.95");
  vi.advanceTimersByTime(5000);
  expect(kioskClasses()).toEqual([true, true, false]);
  // The browser dispatches this when the dark layer appears below a resting pointer.
  document.dispatchEvent(new PointerEvent("pointermove"));
  vi.advanceTimersByTime(15_000);
  expect(kioskClasses()).toEqual([true, true, true]);
  find("#publicKioskAttract").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  expect(kioskClasses()).toEqual([true, false, false]);
  // On a touchscreen, the click of this press reaches what was below the invitation.
  const clicked = vi.fn();
  document.body.addEventListener("click", clicked, { signal: visit.signal });
  for (let count = 0; count < 2; count++)
    document.body.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1 }));
  expect(clicked).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(5000);
  expect(kioskClasses()).toEqual([true, true, false]);
  visit.abort();
  vi.advanceTimersByTime(60_000);
  expect(kioskClasses()).toEqual([true, true, false]);
});

it("doesn't interrupt a visitor who watches a video, and ends all players when the kiosk resets or shows its invitation", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true });
  const endInRow = vi.fn();
  const film = { session: { endInRow } } as unknown as MediaRowEntry;
  mediaRowEntries.add(film);
  onTestFinished(() => void mediaRowEntries.delete(film));
  await visitCollection({ kiosk: { ...KIOSK, idleReset: 30 } });
  endInRow.mockClear();
  setPlayerUse(film, true);
  vi.advanceTimersByTime(600_000);
  expect([kioskClasses(), endInRow.mock.calls.length]).toEqual([[true, false, false], 0]);
  // The video has ended, and the queue continues with the next one.
  setPlayerUse(film, false);
  vi.advanceTimersByTime(5000);
  expect([kioskClasses(), endInRow.mock.calls.length]).toEqual([[true, true, false], 0]);
  vi.advanceTimersByTime(15_000);
  expect([kioskClasses(), endInRow.mock.calls.length]).toEqual([[true, true, true], 1]);
  vi.advanceTimersByTime(10_000);
  expect(endInRow).toHaveBeenCalledTimes(2);

  // The page only notices that a player's frame receives the focus.
  const frame = document.body.appendChild(document.createElement("iframe"));
  frame.focus();
  window.dispatchEvent(new Event("blur"));
  expect(kioskClasses()).toEqual([true, false, false]);
});

it("ends kiosk mode with the shortcut and the right password", async () => {
  await visitCollection({ kiosk: { ...KIOSK, passwordSet: "true" } });
  const press = (key: string) =>
    window.dispatchEvent(new KeyboardEvent("keydown", { key, ctrlKey: true, shiftKey: true, cancelable: true }));
  press("K");
  press("K");
  expect(document.querySelectorAll(".promptWindowBackDrop")).toHaveLength(1);
  const enter = (password: string) => {
    find<HTMLInputElement>(".promptWindowText").value = password;
    find(".promptButtons .submit").click();
  };
  answer = { success: "false" };
  enter("tidewater");
  await vi.waitFor(() => expect(document.body.textContent).toContain("This is not the right password."));
  expect(kioskClasses()[0]).toBe(true);
  answer = { success: "true" };
  enter("lamplight");
  await vi.waitFor(() => expect(kioskClasses()[0]).toBe(false));
  expect(document.querySelector(".promptWindowBackDrop")).toBeNull();
  expect(asked.map(({ proc, password }) => [proc, password])).toEqual([
    ["web_feed_kiosk_unlock", "tidewater"],
    ["web_feed_kiosk_unlock", "lamplight"],
  ]);
});
