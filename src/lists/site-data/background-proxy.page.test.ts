import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { SiteData } from "../../../shared/bookmarks/site-data.ts";
import type { StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { addingHooks } from "../../bookmarks/index.ts";
import { makeKey, Vault } from "../../encryption/index.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { state } from "../../server/sync/sync-fixture.ts";
import { listHooks } from "../list-hooks.ts";
import { find, openLists, waitUntilStill } from "../open-lists-fixture.ts";
import { applyProxySyncResult, proxyFieldsToApply } from "./apply-site-data.ts";
import { backgroundProxy } from "./background-proxy.ts";

const QUALITY = { http_status: 200, has_title: true, has_icon: true, has_description: true };
const DATA = { title: "Tea", nickname: "Tea", icon: "/i/tea", description: "All about it", _proxy_quality: QUALITY };

/** The bodies of real responses are read in real time, which a fake clock can't advance. */
const respond = (answer: object, status = 200) =>
  ({
    ok: status < 400,
    status,
    url: "",
    headers: new Headers(),
    json: async () => answer,
    text: async () => JSON.stringify(answer),
  }) as Response;

type Reply = object | (() => Response | Promise<Response>);
/** The server's responses by procedure. Procedures that aren't listed succeed. */
let replies: Record<string, Reply>;

const link = (id: number) => state.stack[1]![id]![0];
const asked = () => sent.map(({ fields: { proc, stack_id, stack_ids } }) => `${proc} ${stack_ids ?? stack_id ?? ""}`);

/** Lets time pass without any user activity. */
const leaveAlone = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const type = () => document.body.dispatchEvent(new InputEvent("input", { bubbles: true }));

function makeLink(record: StackRecord): void {
  Object.assign(record, { nickname: "", value: `https://${record.stack_id}.example`, web_data_id: record.stack_id });
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  replies = {
    prepare_proxy_icons: { results: [{ status: "complete" }] },
    process_web: { stacks: [DATA] },
    apply_proxy_suggestion: { applied: { ...DATA, parse_date: 5 } },
  };
  await openLists([1], () => {
    for (const id of [11, 12, 13, 14]) makeLink(link(id));
  });
  await waitUntilStill();
  answers.push = () => 0;
  answers.shift = () => async () => {
    const reply = replies[sent.at(-1)!.fields["proc"]!] ?? {};
    return typeof reply === "function" ? reply() : respond({ success: "true", ...reply });
  };
  type();
});

afterEach(() => {
  leaveAccount();
  backgroundProxy.reset();
  listHooks.isLowPowerMode = undefined;
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("fills in one link after the other while the user is inactive", async () => {
  await leaveAlone(1300);
  expect(asked()).toEqual(["prepare_proxy_icons [11]", "process_web ", "apply_proxy_suggestion 11"]);
  expect(sent[2]!.fields).toMatchObject({
    fields: "title,icon,description",
    missing_only: "1",
    expected_web_data_id: "11",
    expected_value: "https://11.example",
  });
  expect(link(11)).toMatchObject({ nickname: "Tea", icon: "/i/tea", parse_date: 5 });
  expect(find(".stack_id_11").textContent).toBe("Tea");

  await leaveAlone(1000);
  type();
  await leaveAlone(1100);
  type();
  await leaveAlone(1100);
  expect(sent).toHaveLength(3);
  await leaveAlone(200);
  expect(asked()[3]).toBe("prepare_proxy_icons [12]");
  await leaveAlone(7000);
  expect(sent).toHaveLength(12);
});

it("waits until the user is inactive before it changes a link, and keeps typed text", async () => {
  replies["apply_proxy_suggestion"] = () => {
    type();
    link(11).nickname = "My tea";
    return respond({ success: "true", applied: DATA });
  };
  await leaveAlone(1300);
  expect(link(11).icon).toBeUndefined();
  await leaveAlone(1300);
  expect(link(11)).toMatchObject({ nickname: "My tea", icon: "/i/tea" });
});

it("tells the server that a link is complete if nothing is missing", async () => {
  Object.assign(link(11), { nickname: "Own", icon: "/own", description: "Own" });
  await leaveAlone(1300);
  expect(asked()).toEqual(["prepare_proxy_icons [11]", "process_web ", "process_web_parsed 11"]);
  expect(link(11).parse_date).toBe(Math.floor(Date.now() / 1000));
});

it("watches links while the server is reading their pages", async () => {
  const watchProxy = vi.spyOn(state.proc.sync, "watchProxy");
  replies["prepare_proxy_icons"] = { results: [{ status: "waiting", available_at_unix: 9 }] };
  await leaveAlone(3400);
  expect(watchProxy.mock.calls.map(([{ stack_id }]) => stack_id)).toEqual([11, 12]);
  // The link now leads to another page.
  link(11).value = "https://new.example";
  await leaveAlone(2000);
  expect(asked().at(-1)).toBe("prepare_proxy_icons [11]");
});

it.each<[string, Record<string, Reply>, string[]]>([
  ["never answers", { prepare_proxy_icons: () => new Promise(() => {}) }, ["[11]", "[12]"]],
  ["is refused", { prepare_proxy_icons: { success: "false" } }, ["[11]", "[12]"]],
  ["has no page", { prepare_proxy_icons: { results: [{ status: "failed", reason: "http_404" }] } }, ["[11]", "[12]"]],
  ["can't be read", { process_web: { stacks: [{ _proxy_error: "gone" }] } }, ["[11]", "[12]"]],
  ["causes a server error", { prepare_proxy_icons: () => respond({}, 500) }, ["[11]"]],
  [
    "fails without a network",
    { prepare_proxy_icons: () => Promise.reject(new TypeError("Failed to fetch")) },
    ["[11]"],
  ],
])(
  "continues with other links when one %s, unless the problem concerns all of them",
  async (_fault, faults, expected) => {
    Object.assign(replies, faults);
    // Fake timers don't affect the browser's own implementation.
    vi.spyOn(AbortSignal, "timeout").mockImplementation(() => {
      const patience = new AbortController();
      setTimeout(() => patience.abort(new DOMException("Too late", "TimeoutError")), 1000);
      return patience.signal;
    });
    await leaveAlone(5000);
    const tried = new Set(sent.map(({ fields }) => fields["stack_ids"]).filter(Boolean));
    expect([...tried].slice(0, 2)).toEqual(expected);
  },
);

it("asks only once about addresses that the server refuses to read", async () => {
  replies["prepare_proxy_icons"] = { results: [{ status: "failed", reason: "address_refused" }] };
  await leaveAlone(20_000);
  type();
  await leaveAlone(20_000);
  expect(sent).toHaveLength(4);
});

it("continues with the next link after a pause when one has caused a server error", async () => {
  replies["prepare_proxy_icons"] = () => respond({}, 500);
  await leaveAlone(1300);
  type();
  await leaveAlone(3000);
  expect(asked()).toEqual(["prepare_proxy_icons [11]", "prepare_proxy_icons [12]"]);
});

it("stops when the server reports that site data is turned off, until the setting changes", async () => {
  replies["process_web"] = { stacks: [{}], proxy_disabled: "true" };
  await leaveAlone(7000);
  type();
  await leaveAlone(7000);
  expect(sent).toHaveLength(2);
  backgroundProxy.boolBackgroundProxyServerDisabled = false;
  backgroundProxy.wakeBackgroundProxyProcessing();
  await leaveAlone(100);
  expect(sent).toHaveLength(4);
});

it("does nothing in power saving mode or if site data is turned off", async () => {
  listHooks.isLowPowerMode = () => true;
  await leaveAlone(3000);
  listHooks.isLowPowerMode = undefined;
  state.settings.config["proxy"] = 0;
  type();
  await leaveAlone(3000);
  expect(sent).toEqual([]);
});

it("lets the server fill in the links of a public collection if its visitor may edit them", async () => {
  const { nickname, icon } = DATA;
  replies["process_web"] = { stacks: [{ ...DATA, _proxy_applied: { nickname, icon, parse_date: 5 } }] };
  link(11).icon = "/own";
  state.layout = "public";
  await leaveAlone(3000);
  expect(sent).toEqual([]);
  state.web_feed_can_write = "true";
  type();
  await leaveAlone(1300);
  state.web_feed_can_write = false;
  expect(asked()).toEqual(["process_web "]);
  expect(link(11)).toMatchObject({ nickname, icon: "/own", parse_date: 5, _proxyPending: { status: "complete" } });
});

it("fills in a new link from its web page while the link's row is waiting", async () => {
  const { nickname, icon, description } = DATA;
  const applied = { nickname, icon, description, parse_date: 5 };
  replies["process_web"] = { stacks: [{ ...DATA, _proxy_applied: applied }] };
  const load = (record: StackRecord, suggestOnly = false) =>
    new Promise<void>((resolve) => addingHooks.loadSiteData!(record, suggestOnly, resolve));

  link(11).nickname = "11.example";
  await load(link(11));
  expect(link(11)).toMatchObject(applied);
  expect(find(".stack_id_11").textContent).toBe("Tea");

  const loaded = load(link(12));
  link(12).nickname = "My tea";
  await loaded;
  expect(link(12)).toMatchObject({ ...applied, nickname: "My tea" });

  // The server only finishes reading this page later.
  const pending = { stack_id: 13, web_data_id: 1, status: "waiting" } as const;
  replies["process_web"] = { stacks: [{ _proxy_pending: pending }] };
  link(13).nickname = "13.example";
  await load(link(13));
  replies["process_web"] = { stacks: [{ ...DATA, _proxy_applied: applied }] };
  await state.stackMenu!.applyProxySyncResult!(
    link(13),
    { ...pending, status: "complete", data: { ...DATA, ...pending } as SiteData },
    () => true,
  );
  expect(link(13)).toMatchObject(applied);
  sent.length = 0;

  await load(link(13), true);
  link(13).value = "javascript:alert(1)";
  await load(link(13));
  expect(asked()).toEqual([]);
  replies["process_web"] = { success: "false" };
  await load(link(14));
  expect(link(14).nickname).toBe("");
});

it("asks for the pages of two new links at a time, so that saves don't have to wait for many", async () => {
  const respondNow: (() => void)[] = [];
  replies["process_web"] = () => new Promise((resolve) => respondNow.push(() => resolve(respond({ stacks: [DATA] }))));
  const load = (id: number) => new Promise<void>((done) => addingHooks.loadSiteData!(link(id), false, done));
  const loaded = Promise.all([11, 12, 13, 14].map(load));
  await leaveAlone(100);
  expect(sent).toHaveLength(2);
  respondNow.shift()!();
  await leaveAlone(100);
  expect(sent).toHaveLength(3);
  replies["process_web"] = { stacks: [DATA] };
  for (const send of respondNow) send();
  await loaded;
  expect(sent).toHaveLength(4);
});

it("encrypts the data of links on an encrypted account, if the user has turned site data on", async () => {
  const { key, keyCheck } = await makeKey("key", false);
  Object.assign(state, { key_check: keyCheck, ete_index: 0 });
  await Vault.set("key", key);
  const { nickname: title, ...page } = DATA;
  replies["proxy_details"] = { ...page, title, complete: "true", http_status: 200, icon: "" };
  await leaveAlone(3000);
  expect(sent).toEqual([]);
  state.settings.config["proxy"] = 1;
  backgroundProxy.wakeBackgroundProxyProcessing();
  await vi.waitFor(() => expect(link(11).parse_date).toBeGreaterThan(0), { timeout: 5000 });
  const steps = sent.map(({ fields }) => [fields["proc"], fields["private"] ?? fields["private_proxy"]]);
  expect(steps.slice(0, 2)).toEqual([
    ["proxy_details", "1"],
    ["modify", "1"],
  ]);
  expect(link(11).nickname).toBe("Tea");
  expect(JSON.stringify(sent.slice(1).map(({ fields }) => fields))).not.toContain("Tea");
});

it("applies data that the sync engine delivers, unless the link has changed", async () => {
  const result = { stack_id: 11, web_data_id: 11, status: "complete", data: DATA as unknown as SiteData } as const;
  await applyProxySyncResult(link(11), result, () => false);
  expect(link(11).nickname).toBe("");
  await applyProxySyncResult(link(11), result);
  expect(link(11)).toMatchObject({ nickname: "Tea", _proxySuggestion: { _missingIconOnly: true } });
  expect(find(".stack_id_11").textContent).toBe("Tea");

  await applyProxySyncResult(link(12), { ...result, status: "failed" });
  expect(link(12)._proxyPending).toMatchObject({ status: "failed", value: "https://12.example" });
  const { data: _data, ...empty } = result;
  await expect(applyProxySyncResult(link(12), empty)).rejects.toThrow("Incomplete proxy completion.");
  replies["apply_proxy_suggestion"] = { success: "false" };
  await expect(applyProxySyncResult(link(12), result)).rejects.toThrow("Proxy completion could not be applied.");
});

it.each<[string, object, Partial<StackRecord>, string]>([
  ["all missing fields", {}, {}, "title,icon,description"],
  ["no field that the link already has", {}, { nickname: "Own", description: "Own" }, "icon"],
  ["nothing if the site has refused the request", { _proxy_quality: { ...QUALITY, http_status: 404 } }, {}, ""],
  ["nothing if it is an error page", { nickname: "404 - no such page" }, {}, ""],
  ["nothing if it is a check for robots", { nickname: "Just a moment..." }, {}, ""],
])("applies from a page %s", (_what, data, record, expected) => {
  expect(proxyFieldsToApply(record as StackRecord, { ...DATA, ...data } as unknown as SiteData).join()).toBe(expected);
});
