import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../../core/styles/base.css";
import "./index.css";
import { buildFolderLinkHash } from "../../../shared/bookmarks/folder-links.ts";
import { insertItem, makeStackMap, moveItems } from "../../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { installBookmarks } from "../../bookmarks/bookmarks-namespace.ts";
import { accountEndpoint } from "../../core/addresses/endpoint.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { forward, routeInPlace } from "../../core/routing/router.ts";
import { objMultiSelect, type PanelStrip } from "../../lists/index.ts";
import { installTestServices } from "../../server/requests/request-fixture.ts";
import { AppState } from "../../server/state/app-state.ts";
import type { BookmarksState } from "../../server/state/bookmarks-state.ts";
import { forgetWaitingAddress, storeWaitingAddress } from "../../server/waiting/index.ts";
import markup from "./index.html?raw";
import { index } from "./index.ts";

installPagePlugins();

installBookmarks();

vi.mock(import("../../core/routing/router.ts"), async (original) => ({
  ...(await original()),
  forward: vi.fn(),
  routeInPlace: vi.fn(),
}));

const [ANNA, BEN] = ["a", "b"].map((letter) => letter.repeat(30)) as [string, string];
const state = AppState.bookmarks as BookmarksState;
const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const rows = () => [...document.querySelectorAll("#menuStack .menuItem")].map((row) => row.textContent);
const record = (stack_id: number, parent_id: number, order_id: number, is_url: number, nickname: string) =>
  ({
    stack_id,
    parent_id,
    order_id,
    is_url,
    nickname,
    value: "",
    description: "",
    icon: "",
    ete_index: 0,
  }) as StackRecord;

const TREE = [
  record(1, 0, 1, FOLDER, "Travel"),
  record(2, 0, 2, FOLDER, "<b>Kitchen</b>"),
  record(3, 1, 1, LINK, "Night trains"),
];

function account(hash: string, more: Partial<Record<string, unknown>> = {}, records = TREE): Record<string, unknown> {
  const groups = { config: {}, ui: {}, onboard: {}, themes: { firstRunCompleted: 1 }, _modified: {} };
  const settings = { ...groups, ...(more["settings"] as object | undefined) };
  const numbers = { sync: 7, ete_index: 0, created: 1, login_count: 1 };
  const texts = { success: "true", hash, name: "<b>Anna</b>", email: "", icon: "", layout: "user", key_check: "" };
  return { ...texts, ...numbers, ...more, settings, stack: makeStackMap(structuredClone(records)) };
}

/** The server's answer to the next loads */
let answer: () => Response | Promise<Response>;

/** Opens the page like the router does, with untranslated markup. */
function enter(hash: string): void {
  for (const node of [...document.body.childNodes]) node.remove();
  document.body.dispatchEvent(new Event("unload"));
  state.url = () => `${accountEndpoint}/${hash}`;
  document.body.insertAdjacentHTML("afterbegin", markup);
  index();
}

const isOpen = () => vi.waitFor(() => expect(find("main").ariaBusy).toBeNull());
const shownSheet = () => find(".loadFailure:not([hidden])")?.dataset["reason"];

beforeEach(() => {
  installTestServices();
  vi.spyOn(globalThis, "fetch").mockImplementation(async (_address, { signal } = {}) => {
    const left = new Promise<never>((_resolve, reject) => {
      signal?.addEventListener("abort", () => reject(signal.reason));
    });
    return Promise.race([answer(), left]);
  });
});

afterEach(() => {
  document.body.dispatchEvent(new Event("unload"));
  vi.mocked(forward).mockClear();
  vi.restoreAllMocks();
  localStorage.clear();
});

it("opens an account, and then another one without leaving anything behind", async () => {
  answer = () => Response.json(account(ANNA, { web_feeds: { 1: {} } }));
  enter(ANNA);
  await isOpen();
  expect(rows()).toEqual(["Travel", "<b>Kitchen</b>"]);
  expect(find(".accountName").textContent).toBe("<b>Anna</b>");
  expect(find("#header").hidden).toBe(false);
  expect(document.body.textContent).not.toContain("[[");
  expect(state).toMatchObject({ hash: ANNA, sync: 7, loaded: true, intParent: 0 });
  expect(localStorage.getItem("last_access_hash")).toBe(ANNA);
  find(".menuItem").click();
  await vi.waitFor(() => expect(rows()).toContain("Night trains"));
  find(".menuItem").dispatchEvent(new MouseEvent("click", { altKey: true, bubbles: true, cancelable: true }));
  expect(objMultiSelect.size).toBe(1);

  answer = () => Response.json(account(BEN, { sync: 3 }, []));
  enter(BEN);
  expect(state.intParent).toBe(0);
  await isOpen();
  expect(rows()).toEqual([]);
  expect(state).toMatchObject({ hash: BEN, sync: 3 });
  expect(state.web_feeds).toBeUndefined();
  expect(objMultiSelect.size).toBe(0);
});

it("focuses the displayed list, even when a pinned folder opens automatically", async () => {
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const settings = { config: {}, ui: { pinnedFolder: 1 }, onboard: {}, _modified: {} };
  answer = () => Response.json(account(ANNA, { settings }));
  enter(ANNA);
  await isOpen();
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("Night trains"));
});

it("starts at the row of a pinned link, even far down in a long folder", async () => {
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const links = Array.from({ length: 300 }, (_, place) => record(place + 10, 1, place + 1, LINK, `Link ${place}`));
  const settings = { config: {}, ui: { pinnedFolder: 260 }, onboard: {}, _modified: {} };
  answer = () => Response.json(account(ANNA, { settings }, [...TREE.slice(0, 2), ...links]));
  enter(ANNA);
  await isOpen();
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("Link 250"));
  const { bottom, top } = document.activeElement!.getBoundingClientRect();
  expect([top > 0, bottom < innerHeight]).toEqual([true, true]);
});

it("opens long folders at their beginning, without moving the long list that contains them", async () => {
  const links = (folder: number) =>
    Array.from({ length: 60 }, (_, place) =>
      record(100 * (folder + 1) + place, folder, place + 1, LINK, `Link ${place}`),
    );
  const folders = [8, 9, 10].map((id, place) => record(id, 0, 61 + place, FOLDER, `Folder ${id}`));
  const settings = { config: {}, ui: { sticky_toggle: 1 }, onboard: {}, _modified: {} };
  answer = () => Response.json(account(ANNA, { settings }, [0, 8, 9].flatMap(links).concat(folders, links(10)[0]!)));
  enter(ANNA);
  await isOpen();
  const { scrollPort } = find<PanelStrip>("#menuStack");
  const topOf = (selector: string) => find(`#menuStack ${selector}`).getBoundingClientRect().top;
  const highest = topOf(".menuList");
  const scrollTo = async (top: number) => {
    scrollPort.scrollTop = top;
    await new Promise((resolve) => setTimeout(resolve, 100));
  };
  await scrollTo(10_000);
  for (const id of [8, 9, 10]) {
    const place = topOf(`.stack_id_${id}`);
    find(`.stack_id_${id}`).click();
    await vi.waitFor(() => expect(find(`.parent_id_${id} .menuItem`)).not.toBeNull());
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(topOf(`.parent_id_${id}`)).toBeCloseTo(highest);
    expect(Math.abs(topOf(`.stack_id_${id}`) - place)).toBeLessThan(10);
    await scrollTo(10_000);
    // Scroll back a little, as if to see the other folders.
    await scrollTo(scrollPort.scrollTop - 500);
  }
  // Also from a filtered list that only shows matches until the folder is open
  find(".stack_id_9").focus();
  await userEvent.keyboard("folder 8{Enter}");
  await vi.waitFor(() => expect(find(".parent_id_8 .menuItem")).not.toBeNull());
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(find(".listSearch").className).toContain("hidden");
  expect(topOf(".parent_id_8")).toBeCloseTo(highest);
  // Changes in one list don't move the others: neither typing nor removing rows at its end.
  await scrollTo(10_000);
  await scrollTo(scrollPort.scrollTop - 200);
  const place = topOf(".menuList");
  find(".parent_id_8 .menuItem").focus({ preventScroll: true });
  await userEvent.keyboard("l");
  expect(topOf(".parent_id_8")).toBeCloseTo(highest);
  expect(topOf(".menuList")).toBeCloseTo(place);
  await userEvent.keyboard("{Escape}");
  await scrollTo(10_000);
  const end = topOf(".menuList");
  for (const row of [...document.querySelectorAll(".parent_id_8 .menuItem")].slice(-5)) row.remove();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(topOf(".menuList")).toBeCloseTo(end);
  // The focused row stays visible: beside the menu for selected items, and at the first row together with the list's
  // title.
  find(".parent_id_8 .menuItem").focus();
  await userEvent.keyboard(`{ArrowDown}{Alt>}{Enter}{/Alt}${"{ArrowDown}".repeat(30)}`);
  await vi.waitFor(() => expect(find("#multiSelectWidget.open")).not.toBeNull());
  const { bottom } = document.activeElement!.getBoundingClientRect();
  expect(bottom).toBeLessThan(find("#multiSelectWidget").offsetTop);
  await userEvent.keyboard("{ArrowUp}".repeat(31));
  expect(topOf(".parent_id_8")).toBeCloseTo(highest);
  // The browser doesn't move other lists either when it follows the caret.
  await scrollTo(10_000);
  await scrollTo(scrollPort.scrollTop - 600);
  const read = topOf(".menuList");
  const field = find(".parent_id_8 input.new");
  field.focus({ preventScroll: true });
  await userEvent.keyboard("l");
  await vi.waitFor(() => expect(field.getBoundingClientRect().bottom).toBeLessThan(innerHeight));
  expect(topOf(".menuList")).toBeCloseTo(read);
});

it("shows the end of a long text pasted into notes, even beside the end of a long list, and the field after undoing it", async () => {
  const links = Array.from({ length: 60 }, (_, place) => record(100 + place, 0, place + 1, LINK, `Link ${place}`));
  const settings = { config: {}, ui: { sticky_toggle: 1 }, onboard: {}, _modified: {} };
  answer = () => Response.json(account(ANNA, { settings }, links));
  enter(ANNA);
  await isOpen();
  const { scrollPort } = find<PanelStrip>("#menuStack");
  find(".stack_id_100").click();
  const notes = await vi.waitFor(() => {
    const found = find<HTMLTextAreaElement>(".linkDetailsNotes textarea");
    expect(found).not.toBeNull();
    return found;
  });
  const isInView = () => {
    const { bottom, top } = notes.getBoundingClientRect();
    return [top > 0, bottom < innerHeight];
  };
  await userEvent.fill(notes, "line\n".repeat(200));
  await userEvent.keyboard("{Control>}ax{/Control}");
  for (const top of [10_000, 0]) {
    scrollPort.scrollTop = top;
    await userEvent.keyboard("{Control>}v{/Control}");
    await vi.waitFor(() => expect(isInView()).toEqual([false, true]));
    await userEvent.keyboard("{Control>}z{/Control}");
    await vi.waitFor(() => expect(isInView()).toEqual([true, true]));
    // The same with all lists scrolling as one page
    find("#stickyStacksCall").click();
  }
});

it("shows no lists while a document opens in full screen", async () => {
  let refuse = () => {};
  const refused = new Promise<void>((resolve) => (refuse = resolve));
  answer = () => {
    answer = () => refused.then(() => Response.json({ success: "false" }));
    return Response.json(account(ANNA, {}, [...TREE, record(4, 1, 2, TEXT_DOCUMENT, "Packing")]));
  };
  history.replaceState(null, "", buildFolderLinkHash(4, "", 4));
  enter(ANNA);
  await vi.waitFor(() => expect(find("#menuStack .parent_id_4")).not.toBeNull());
  const isSeen = () => find("#menuStack .menuItem").checkVisibility({ visibilityProperty: true });
  expect(isSeen()).toBe(false);
  // If it can't be opened, it is shown in its folder.
  refuse();
  await isOpen();
  expect(isSeen()).toBe(true);
  history.replaceState(null, "", location.pathname);
});

it("keeps the text that was being typed when the page was left", async () => {
  answer = () => Response.json(account(ANNA));
  enter(ANNA);
  await isOpen();
  const field = () => find<HTMLInputElement>("#menuStack input.new");
  await userEvent.type(field(), "Reci");
  vi.mocked(fetch).mockClear();
  answer = () => Response.json(account(BEN, {}, []));
  enter(BEN);
  await isOpen();
  expect(field().value).toBe("");
  answer = () => Response.json(account(ANNA));
  enter(ANNA);
  await vi.waitFor(() => expect(field()?.value).toBe("Reci"));
  await isOpen();
  const posted = vi.mocked(fetch).mock.calls.map(([, init]) => new URLSearchParams(String(init?.body)).get("proc"));
  expect(posted).not.toContain("new");
  await userEvent.clear(field());
});

it("doesn't let answers replace the page's own functions", async () => {
  const { addBookmark, proc } = state;
  const text = JSON.stringify(account(ANNA, { addBookmark: "x", proc: {}, stackMenu: {} }));
  answer = () => new Response(text.replace("{", '{"__proto__":{"isForeign":true},'));
  enter(ANNA);
  await isOpen();
  expect(state).toMatchObject({ addBookmark, proc });
  expect(state).not.toHaveProperty("isForeign");
  expect(rows()).toEqual(["Travel", "<b>Kitchen</b>"]);
});

it("shows an account in its own look, and signs out after a confirmation", async () => {
  const settings = { config: {}, ui: {}, onboard: {}, display: { brightness: "light" }, _modified: {} };
  answer = () => Response.json(account(ANNA, { settings }));
  enter(ANNA);
  await isOpen();
  expect(document.body.className).toContain("light");
  find(".accountLogout").click();
  expect(forward).not.toHaveBeenCalled();
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(forward).toHaveBeenCalledWith(`/logout/index/acc/${ANNA}/`));
  document.body.dispatchEvent(new Event("unload"));
  expect(document.body.className).not.toContain("light");

  // The next time, before the server has answered
  answer = () => new Promise(() => {});
  enter(ANNA);
  expect(document.body.className).toContain("light");
});

it.each([
  ["unreachable", () => Promise.reject(new TypeError("Failed to fetch")), "online"],
  ["unreachable", () => Promise.reject(new TypeError("Failed to fetch")), "focus"],
  ["failed", () => Response.json({ success: "false" })],
  ["failed", () => Response.json({ code: "maintenance" }, { status: 503 })],
])("shows why nothing opens (%s), and tries again", async (reason, fault, event = "") => {
  answer = fault;
  enter(ANNA);
  await isOpen();
  expect(shownSheet()).toBe(reason);
  answer = () => Response.json(account(ANNA));
  if (!event) return;
  window.dispatchEvent(new Event(event));
  await vi.waitFor(() => expect(rows()).toHaveLength(2));
  expect(shownSheet()).toBeUndefined();
});

it("opens the error page for an unknown address", async () => {
  answer = () => Response.json({ success: "false", not_found: "true" });
  localStorage.setItem("last_access_hash", ANNA);
  enter(ANNA);
  await vi.waitFor(() => expect(routeInPlace).toHaveBeenCalledWith("/error/collection404"));
  // The next start doesn't open it again.
  expect(localStorage.getItem("last_access_hash")).toBe("");
});

it("asks for the password of a public collection until it is right", async () => {
  const answers = [{ success: "false", password_required: "true" }, { success: "false" }, { success: "true" }];
  answer = () => Response.json(answers.shift() ?? account(ANNA, { layout: "public" }));
  enter(ANNA);
  const dialog = () => find(".publicPasswordInterstitial");
  const submit = () => find(".publicPasswordInterstitial .primary").click();
  await vi.waitFor(() => expect(dialog()).not.toBeNull());
  submit();
  await vi.waitFor(() => expect(dialog().querySelector("em")!.textContent).not.toBe(""));
  submit();
  await vi.waitFor(() => expect(rows()).toHaveLength(2));
  expect(dialog()).toBeNull();
  expect(document.body.className).toContain("public-layout");
});

it("opens a restricted collection once its visitor returns with access", async () => {
  const refusal = () => Response.json({ success: "false", access_restricted: "true", request_read: "true" });
  answer = refusal;
  enter(ANNA);
  const dialog = () => document.querySelector(".interstitialDialogRoot");
  await vi.waitFor(() => expect(dialog()).not.toBeNull());
  const requests = vi.mocked(fetch).mock.calls.length;
  window.dispatchEvent(new Event("focus"));
  await vi.waitFor(() => expect(vi.mocked(fetch).mock.calls.length).toBeGreaterThan(requests));
  expect(dialog()).not.toBeNull();
  answer = () => Response.json(account(ANNA, { layout: "public" }));
  window.dispatchEvent(new Event("focus"));
  await vi.waitFor(() => expect(rows()).toHaveLength(2));
  expect(dialog()).toBeNull();
});

it("renders nothing if the page is left before the answer", async () => {
  let send = (_response: Response) => {};
  answer = () =>
    new Promise((resolve) => {
      send = resolve;
    });
  enter(ANNA);
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled());
  const { hash } = state;
  document.body.dispatchEvent(new Event("unload"));
  expect(document.body.className).not.toContain("header-pinned");
  send(Response.json(account(ANNA, { name: "late" })));
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(state.hash).toBe(hash);
  expect(rows()).toEqual([]);
});

/** Answers the next load with its first part. The returned function sends the rest. */
function answerInTwo(whole: Record<string, unknown>): () => void {
  let sendRest = () => {};
  answer = () => {
    const stream = new ReadableStream({
      start(controller) {
        const bytes = new TextEncoder().encode(JSON.stringify(whole));
        controller.enqueue(bytes.slice(0, 250_000));
        sendRest = () => {
          controller.enqueue(bytes.slice(250_000));
          controller.close();
        };
      },
    });
    return new Response(stream);
  };
  return () => sendRest();
}

it("shows the first list of a large account before the rest has arrived, and keeps what was clicked and edited", async () => {
  const links = Array.from({ length: 2000 }, (_, place) => record(place + 10, 1, place + 1, LINK, `Link ${place}`));
  const collection = record(4, 0, 3, LINK, "Garden");
  const sendRest = answerInTwo(account(ANNA, {}, [...TREE.slice(0, 2), collection, ...links]));
  enter(ANNA);
  await vi.waitFor(() => expect(rows()).toEqual(["Travel", "<b>Kitchen</b>", "Garden"]));
  const [first] = document.querySelectorAll("#menuStack .menuItem");
  (first as HTMLElement).click();
  expect(find("main").ariaBusy).toBe("true");
  expect(state.sync).toBeUndefined();
  const field = find("#menuStack input.new");
  window.dispatchEvent(new Event("resize"));
  expect(field.inert).toBe(true);
  const edited = state.stack[0]![2]![0];
  moveItems(state.stack, [{ item: edited, parentId: 1, place: "end" }]);
  // The user has opened a collection with items of this account.
  state.stack[0]![4]![0].is_url = FOLDER;
  insertItem(state.stack, Object.assign(record(10, 4, 1, LINK, "Link 0"), { webfeed: true }));

  sendRest();
  await isOpen();
  await vi.waitFor(() => expect(rows()[3]).toBe("Link 0"));
  expect(document.querySelectorAll("#menuStack > .menuList")).toHaveLength(2);
  expect(document.querySelector("#menuStack .menuItem")).toBe(first);
  expect(field.inert).toBe(false);
  expect(state.stack[0]![2]![0]).toBe(edited);
  expect(Object.keys(state.stack[1]!)).toHaveLength(2000);
  expect([state.stack[0]![4]![0].is_url, state.stack[1]![10]![0].webfeed]).toEqual([LINK, undefined]);
  expect(forward).not.toHaveBeenCalled();
});

it("keeps the scroll position in the first list while the rest of a large account arrives", async () => {
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const links = Array.from({ length: 2000 }, (_, place) =>
    record(place + 10, place < 200 ? 0 : 1, place + 3, LINK, `Link ${place}`),
  );
  const sendRest = answerInTwo(account(ANNA, {}, [...TREE.slice(0, 2), ...links]));
  enter(ANNA);
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("Travel"));
  const { scrollPort } = find<PanelStrip>("#menuStack");
  scrollPort.scrollTop = 1500;
  sendRest();
  await isOpen();
  expect(scrollPort.scrollTop).toBe(1500);
});

it("covers a new account until it is set up, and only then offers an address to save", async () => {
  await storeWaitingAddress("https://example.org/tea");
  const posted = () =>
    vi.mocked(fetch).mock.calls.map(([, init]) => new URLSearchParams(String(init?.body)).get("proc"));
  answer = () =>
    Response.json(
      posted().at(-1) === "load"
        ? account(ANNA, { onboarding_done: 0, settings: { themes: {} } })
        : { success: "true" },
    );
  enter(ANNA);
  await vi.waitFor(() => expect(find("#onboardingSetup")).not.toBe(null));
  // The lists are below the cover by now.
  expect([rows().length, find("#dovenix-onboarding-step-shell").isConnected]).toEqual([2, true]);
  expect(document.querySelector("#add-helper.open")).toBe(null);
  find("#onboardingSetup .primary").click();
  await vi.waitFor(() => expect(find("dovenix-theme-picker .secondary")).not.toBe(null));
  find("dovenix-theme-picker .secondary").click();
  await vi.waitFor(() => expect(find("#add-helper.open")).not.toBe(null));
  expect([posted().at(-1), find("#dovenix-onboarding-step-shell")]).toEqual(["onboarded", null]);
  forgetWaitingAddress();
});
