import { beforeEach, describe, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { locateStackItem, type SiteData } from "../../../shared/bookmarks/index.ts";
import { makeKey, Vault } from "../../encryption/index.ts";
import { backgroundProxy } from "../../lists/index.ts";
import { click, folder, item, openLists, row } from "../../lists/lists-fixture.ts";
import { answers, sent, startAccountTest } from "../../server/requests/account-fixture.ts";
import { account, announceAccountChange, folderAppLink, type ReminderRecord } from "../../server/state/index.ts";
import { startDetails } from "../feature.ts";
import { detailsHooks } from "../form/index.ts";
import { broadcastUrlChanged, viewsOf } from "../view/index.ts";
import { isPlainHttp } from "./same-host.ts";

const READ = { web_data_id: 1, parse_date: 1, icon: "data:," };
const RECORDS = () => [
  folder(1, 0, 1),
  item(11, 1, 1, { ...READ, nickname: "Tea", description: "Green", value: "http://www.tea.test/A" }),
  item(12, 1, 2, { ...READ, value: "HTTP://tea.test/b" }),
  item(13, 1, 3, { ...READ, value: "http://shop.tea.test/" }),
  item(14, 1, 4, { web_data_id: 1, value: "https://new.test/" }),
];

let visit: AbortController;

const record = (id: number) => locateStackItem(account.stack, id)!.item;
const posts = () => sent.map(({ fields }) => fields);
const form = () => viewsOf()[0]!.linkDetailsEditor;
const notices = () => [...document.querySelectorAll<HTMLElement>(".eventLogEntry:not([inert])")];
const texts = () =>
  notices().map((notice) => (notice.querySelector(".eventLogText") ?? notice.querySelector("span"))!.textContent);
const isHttp = () => texts().includes("Not encrypted");
const answer = (fields: object) => answers.push(() => Response.json({ success: "true", updateSync: [], ...fields }));
const button = (name: string) =>
  [...document.querySelectorAll<HTMLElement>(".button")].find(
    (each) => each.textContent === name && !each.closest("[inert]"),
  )!;

async function open(id: number): Promise<void> {
  click(id);
  await vi.waitFor(() => expect(viewsOf(id)).toHaveLength(1));
}

function found(fields: Partial<SiteData> = {}): SiteData {
  const quality = { http_status: 200, has_title: true, has_icon: true, has_description: true };
  const page = { nickname: "Tea shop", icon: "data:,1", description: "Black" };
  return { stack_id: 11, web_data_id: 1, ...page, _proxy_quality: quality, ...fields };
}

beforeEach(async () => {
  vi.restoreAllMocks();
  visit?.abort();
  visit = new AbortController();
  startAccountTest();
  const proc = { sync: { generalUpdate: async () => {} }, search: {} } as never;
  await openLists(RECORDS(), { proc, remindersByStackId: {} });
  delete detailsHooks.reminders;
  // Otherwise it would also send requests once the lists are idle.
  backgroundProxy.boolBackgroundProxyServerDisabled = true;
  startDetails(visit.signal);
  click(1);
  await vi.waitFor(() => expect(row(11)).toBeTruthy());
});

describe("plain http address", () => {
  it("ignores links within the application", () => {
    expect([isPlainHttp("http://tea.test/"), isPlainHttp(folderAppLink(11))]).toEqual([true, false]);
  });

  it("is saved as typed before it is changed to https, and the other links of its host follow", async () => {
    await open(11);
    const address = form().urlBar!.$input;
    await userEvent.fill(address, "https://tea.test/c");
    await vi.waitFor(() => expect(texts()).toEqual([]));
    await userEvent.fill(address, "http://tea.test/c");
    await vi.waitFor(() => expect(texts()).toEqual(["Not encrypted"]));
    answer({ web_data_id: 2 });
    answer({ is_web_address: "true", value: "https://tea.test/c", applied: { web_data_id: 3 } });
    answer({ stacks: [] });
    button("Turn on HTTPS").focus();
    button("Turn on HTTPS").click();
    await vi.waitFor(() => expect(document.querySelector("[role=dialog], .promptButtons")).toBeTruthy());
    expect(
      posts()
        .map(({ proc }) => proc)
        .slice(0, 2),
    ).toEqual(["modify", "set_url_protocol"]);
    expect([address.value, record(11).web_data_id, isHttp()]).toEqual(["https://tea.test/c", 3, false]);
    expect(document.body.textContent).toContain("1 other bookmark");
    sent.length = 0;
    answer({ is_web_address: "true", value: "https://tea.test/b", applied: {} });
    answer({ stacks: [] });
    document.querySelector<HTMLElement>(".promptButtons .submit")!.click();
    // The button is gone, so the focus returns to the one above it.
    expect(document.activeElement!.ariaLabel).toBe("Copy URL");
    await vi.waitFor(() => expect(record(12).value).toBe("https://tea.test/b"));
    expect(record(13).value).toBe("http://shop.tea.test/");
  });

  it("stays if the server refuses the typed address or its change to https", async () => {
    vi.spyOn(console, "warn").mockReturnValue();
    await open(11);
    await userEvent.fill(form().urlBar!.$input, "http://tea.test/c");
    const refuse = () => answers.push(() => Response.json({ success: "false" }));
    refuse();
    button("Turn on HTTPS").click();
    await vi.waitFor(() => expect(button("Turn on HTTPS").ariaBusy).toBeNull());
    expect(posts().map(({ proc }) => proc)).toEqual(["modify"]);
    answer({});
    refuse();
    button("Turn on HTTPS").click();
    await vi.waitFor(() => expect(document.body.textContent).toContain("URL Upgrade Failed"));
    expect([record(11).value, isHttp()]).toEqual(["http://tea.test/c", true]);
  });
});

describe("data of a web page", () => {
  it("is offered if the link has its own, until the server has accepted the change", async () => {
    record(11)._proxySuggestion = { ...found(), _missingIconOnly: false };
    record(11).value = "https://tea.test";
    await open(11);
    expect(texts()).toEqual(["Tea shop", "", "Black"]);
    expect(document.querySelector(".flash")).toBeNull();
    const title = form().$titleInput!;
    await userEvent.type(title, "{End}s");
    vi.spyOn(console, "warn").mockReturnValue();
    answer({});
    answers.push(() => Response.json({ success: "false" }));
    button("Use").click();
    expect(notices()[0]!.ariaBusy).toBe("true");
    await vi.waitFor(() => expect(document.querySelector("#hard_message")).toBeTruthy());
    expect([title.value, texts().length]).toEqual(["Teas", 3]);
    expect(posts().map(({ proc }) => proc)).toEqual(["modify", "apply_proxy_suggestion"]);

    answer({ applied: { nickname: "Tea shop", parse_date: 5, description: "never asked for" } });
    button("Use").click();
    await vi.waitFor(() => expect(title.value).toBe("Tea shop"));
    expect([record(11).nickname, record(11).description]).toEqual(["Tea shop", "Green"]);
    await vi.waitFor(() => expect(texts()).toEqual(["", "Black"]));

    sent.length = 0;
    button("Dismiss").click();
    await vi.waitFor(() => expect(texts()).toEqual(["Black"]));
    expect(sent).toEqual([]);
    button("Dismiss").click();
    await vi.waitFor(() => expect(posts()).toMatchObject([{ proc: "process_web_parsed", stack_id: "11" }]));
    expect([texts(), record(11)._proxySuggestion]).toEqual([[], undefined]);
  });

  it.each([
    ["an error page", { nickname: "404 Not Found" }],
    ["the page of an earlier address", { web_data_id: 7 }],
  ])("is ignored if it is %s", async (_what, fields) => {
    record(11)._proxySuggestion = { ...found(fields), _missingIconOnly: false };
    await open(11);
    expect([texts(), record(11)._proxySuggestion]).toEqual([["Not encrypted"], undefined]);
  });

  it.each(["details", "lists"])(
    "is offered for an encrypted link until its address changes, but not the icon that the %s save",
    async (part) => {
      const { key, keyCheck } = await makeKey("a key", false);
      await Vault.set("key", key);
      Object.assign(account, { key_check: keyCheck, ete_index: 1, settings: { config: { proxy: 1 } } });
      Object.assign(record(11), { value: "https://tea.test", icon: "", parse_date: 0, ete_index: 1, decrypted: true });
      const icon = document.createElement("canvas").toDataURL();
      answers.push(() => {
        if (part === "lists") record(11).icon = "sealed.png";
        const page = { http_status: 200, title: "Tea shop", description: "Black", icon };
        return Response.json({ success: "true", complete: "true", ...page });
      });
      answer({});
      answer({ icon: "sealed.png" });
      // The save doesn't end during this test.
      const wait = () => new Promise<Response>(() => {});
      answers.push(wait, wait);
      await open(11);
      await vi.waitFor(() => expect(record(11).icon).toBe("sealed.png"));
      viewsOf(11)[0]!.showLoadedDetails(record(11));
      await vi.waitFor(() => expect(texts()).toEqual(["Tea shop", "Black"]));
      broadcastUrlChanged(record(11));
      expect(texts()).toEqual([]);
    },
  );

  it("fills empty fields once, without overwriting what the user is typing", async () => {
    const web = { stack_id: 14, web_data_id: 1 };
    const waiting = { ...web, status: "waiting", available_at_unix: 0 };
    answer({ stacks: [{ ...web, _proxy_pending: waiting }] });
    await open(14);
    const notes = form().fields!.input("notes");
    notes.focus();
    const place = notes.getBoundingClientRect().top;
    answer({ stacks: [{ ...found(web), _selected_icon: "data:,2", _selected_complete: "true" }] });
    await vi.waitFor(() => expect(record(14).icon).toBe("data:,2"), 3000);
    expect(posts().map(({ selection }) => selection)).toEqual(["open", "retry"]);

    answer({ applied: { description: "Black", parse_date: 5 } });
    record(14)._proxySuggestion = { ...found(web), _missingIconOnly: true };
    viewsOf(14)[0]!.showLoadedDetails(record(14));
    viewsOf(14)[0]!.showLoadedDetails(record(14));
    await vi.waitFor(() => expect(form().fields!.input("description").value).toBe("Black"));
    expect(posts().slice(2)).toMatchObject([{ fields: "description", missing_only: "1", expected_web_data_id: "1" }]);
    expect(notes.getBoundingClientRect().top).toBe(place);
    expect(texts()).toEqual([]);
    notes.blur();
    await vi.waitFor(() => expect(texts()).toEqual(["Tea shop"]));
    await vi.waitFor(() => expect(document.querySelector(".detailsLoading")).toBeNull());
  });

  it("is requested after a change of address, if the user wants it", async () => {
    await open(11);
    account.broadcastUrlChanged!(record(11));
    expect(texts()).toEqual(["Not encrypted", "Use the title, icon and description of the new page?"]);
    answer({ stacks: [found({ icon: "" })] });
    button("Fetch").click();
    await vi.waitFor(() => expect(texts()).toEqual(["Not encrypted", "Tea shop", "Black"]));
    expect(posts()).toMatchObject([{ proc: "process_web", no_apply: "1" }]);
  });

  it("is awaited while the server reads the page, until the address changes again", async () => {
    await open(11);
    const waiting = { stack_id: 11, web_data_id: 1, status: "waiting", available_at_unix: 0 };
    const wait = () => answer({ stacks: [{ stack_id: 11, web_data_id: 1, _proxy_pending: waiting }] });
    account.broadcastUrlChanged!(record(11));
    wait();
    button("Fetch").click();
    await vi.waitFor(() => expect(posts()).toHaveLength(1));
    account.broadcastUrlChanged!(record(11));
    await vi.waitFor(() => expect(button("Fetch").closest("[aria-busy]")).toBeNull());
    wait();
    answer({ stacks: [found()] });
    button("Fetch").click();
    await vi.waitFor(() => expect(texts()).toEqual(["Not encrypted", "Tea shop", "", "Black"]), 3000);
    expect(posts()).toHaveLength(3);
  });

  it.each([
    [
      "there is no response",
      { _proxy_pending: { stack_id: 11, web_data_id: 1, status: "retrying", available_at_unix: 4e9 } },
    ],
    ["the request was canceled", { _proxy_error: "unreachable" }],
  ])("doesn't keep the user waiting if %s", async (_why, fields) => {
    await open(11);
    account.broadcastUrlChanged!(record(11));
    answer({ stacks: [{ stack_id: 11, web_data_id: 1, ...fields }] });
    button("Fetch").click();
    await vi.waitFor(() => expect(document.querySelector("#hard_message")?.textContent).toContain("could not be read"));
    expect(button("Fetch").closest("[aria-busy]")).toBeNull();
  });
});

describe("reminder", () => {
  const inTime = (milliseconds: number) =>
    new Date(Date.now() + milliseconds).toISOString().slice(0, 19).replace("T", " ");
  const reminder = (time: number) => ({ reminder_id: 7, stack_id: 11, remind_at: inTime(time), status: "pending" });
  const tell = (set: ReminderRecord | null) =>
    announceAccountChange("reminders", { stackId: 11, reminder: set, isDismissed: false }, false);

  it("counts down until it is due, and stays in the account for its alert", async () => {
    account.remindersByStackId[11] = reminder(3000);
    record(11).value = "https://tea.test";
    await open(11);
    expect(texts()).toEqual([expect.stringMatching(/^Reminder in [23]s$/)]);
    expect([form().actionBar!.button("reminder"), notices()[0]!.querySelector("button")]).toEqual([null, null]);
    await vi.waitFor(() => expect(texts()).toEqual([]), 5000);
    expect(account.remindersByStackId[11]).toBeTruthy();
  });

  it("can be canceled together with its alert", async () => {
    const cancelReminder = vi.fn().mockRejectedValueOnce(new Error("no")).mockResolvedValue(undefined);
    const scheduleTimers = vi.fn(() => expect(account.remindersByStackId).toEqual({}));
    detailsHooks.reminders = { cancelReminder, scheduleTimers, loadDialog: vi.fn() };
    record(11).value = "https://tea.test";
    await open(11);
    const bell = form().actionBar!.button("reminder")!;
    const set = reminder(2 * 3_600_000);
    account.remindersByStackId[11] = set;
    await tell(set);
    expect([texts(), bell.classList.contains("selected")]).toEqual([["Reminder in 2h"], true]);
    vi.spyOn(console, "error").mockReturnValue();
    for (const press of [() => bell.click(), () => notices()[0]!.querySelector("button")!.click()]) {
      notices()[0]!.querySelector("button")!.focus();
      press();
      await vi.waitFor(() => expect(document.querySelector(".promptButtons")).toBeTruthy());
      document.querySelector<HTMLElement>(".promptButtons .submit")!.click();
      await vi.waitFor(() => expect(document.querySelector(".promptButtons")).toBeNull());
    }
    await vi.waitFor(() => expect(texts()).toEqual([]));
    expect([cancelReminder.mock.calls.length, scheduleTimers.mock.calls.length]).toEqual([2, 1]);
    expect(document.activeElement!.ariaLabel).toBe("Copy URL");
    expect(bell.classList.contains("selected")).toBe(false);
  });
});
