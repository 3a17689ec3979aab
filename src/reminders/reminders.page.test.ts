import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { item, openLists } from "../lists/lists-fixture.ts";
import { answers, sent, startAccountTest } from "../server/requests/account-fixture.ts";
import { account, announceAccountChange, type ReminderRecord } from "../server/state/index.ts";
import { shortAddress } from "./bookmark-link-label.ts";
import { startReminders } from "./feature.ts";
import { reminderDialog } from "./reminder-dialog.ts";
import { isPageOfLists } from "./reminder-poller.ts";
import { reminderService } from "./reminder-service.ts";

const DAY = 86_400_000;
const ALERT = ".bookmarkReminderDialog";

let visit: AbortController;

const utc = (time: number) => new Date(time).toISOString().slice(0, 19).replace("T", " ");
const posts = (proc: string) => sent.map(({ fields }) => fields).filter((fields) => fields["proc"] === proc);
const alerts = () => [...document.querySelectorAll<HTMLElement>(ALERT)];
const answer = (fields: object) => answers.push(() => Response.json({ success: "true", updateSync: [], ...fields }));
const press = (name: string) =>
  [...document.querySelectorAll<HTMLElement>(`${ALERT} button`)]
    .find(({ textContent }) => textContent === name)!
    .click();

function reminder(stack_id: number, time: number, more: Partial<ReminderRecord> = {}): ReminderRecord {
  return { reminder_id: stack_id, stack_id, remind_at: utc(time), status: "pending", ...more };
}

async function start(reminders: ReminderRecord[]): Promise<void> {
  answer({ reminders });
  await reminderService.start();
}

beforeEach(async () => {
  vi.restoreAllMocks();
  visit = new AbortController();
  startAccountTest();
  history.replaceState(null, "", `/${account.hash}`);
  const proc = { sync: { generalUpdate: async () => {} }, search: { openStack: vi.fn() } } as never;
  const records = [11, 12, 13, 14, 15].map((id) =>
    item(id, 0, id - 10, { nickname: `Tea ${id}`, value: "https://a.test" }),
  );
  await openLists(records, { proc, remindersByStackId: {} });
  startReminders(visit.signal);
});

afterEach(() => {
  visit.abort();
  expect(alerts()).toEqual([]);
});

it("shows the alert of a notification that was clicked while the page was starting", async () => {
  const url = `${location.origin}/${account.hash}#task/r/12/1767225600/1767222000`;
  navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data: { type: "task-deeplink", url } }));
  await start([]);
  await vi.waitFor(() =>
    expect(alerts().map(({ textContent }) => textContent)).toEqual([expect.stringContaining("Tea 12")]),
  );
  press("Dismiss");
});

it("shows due reminders with their note, and keeps those that aren't due or whose items are elsewhere", async () => {
  vi.spyOn(document, "hasFocus").mockReturnValue(false);
  const due = reminder(11, Date.now() - DAY, { note: "Ask <b>them</b>", created: utc(Date.now() - 2 * DAY) });
  await start([due, reminder(12, Date.now() + 40 * DAY), reminder(99, Date.now() - DAY)]);
  await vi.waitFor(() => expect(alerts()).toHaveLength(1));
  expect(alerts()[0]!.textContent).toContain("Ask <b>them</b>");
  expect(alerts()[0]!.textContent).toContain("1 day");
  expect(Object.keys(account.remindersByStackId)).toEqual(["12", "99"]);
  // When the user returns, the server is asked once what has happened to it.
  window.dispatchEvent(new Event("focus"));
  window.dispatchEvent(new Event("focus"));
  await vi.waitFor(() => expect(posts("reminder_due")).toHaveLength(1));
  press("Dismiss");
  await vi.waitFor(() => expect(posts("reminder_dismiss")).toHaveLength(1));
  const named = posts("reminder_dismiss")[0]!["remind_at"]!;
  expect(utc(Date.parse(named))).toBe(due.remind_at);
});

it("keeps the note of a snoozed reminder, and allows another attempt if that fails", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  await start([reminder(11, Date.now() - DAY, { note: "Green" })]);
  await vi.waitFor(() => expect(alerts()).toHaveLength(1));
  await vi.waitFor(() => expect(posts("reminder_due")).toHaveLength(1));
  answers.push(() => Response.json({ success: "false", error: "No" }));
  press("5 min");
  await vi.waitFor(() => expect(document.querySelector(`${ALERT} .failed`)).toBeTruthy());
  answer({ reminder_id: 7, remind_at: utc(Date.now() + 300_000) });
  document.querySelector<HTMLElement>(`${ALERT} .failed`)!.click();
  await vi.waitFor(() => expect(alerts()).toEqual([]));
  expect(posts("reminder_set").at(-1)).toMatchObject({ note: "Green", note_ete_index: "0", stack_id: "11" });
  expect(account.remindersByStackId[11]).toMatchObject({ reminder_id: 7, note: "Green" });
  expect(posts("reminder_dismiss")).toEqual([]);
});

it("closes alerts that were snoozed elsewhere, and shows open ones again after the account was left", async () => {
  const list = [reminder(11, Date.now() - DAY), reminder(12, Date.now() - DAY)];
  await start(list);
  await vi.waitFor(() => expect(alerts()).toHaveLength(2));
  const later = reminder(11, Date.now() + DAY);
  account.remindersByStackId[11] = later;
  await announceAccountChange("reminders", { stackId: 11, reminder: later, isDismissed: false }, false);
  expect(alerts()).toHaveLength(1);
  reminderService.stop();
  expect([alerts().length, posts("reminder_dismiss").length]).toEqual([0, 0]);
  await start(list.slice(1));
  await vi.waitFor(() => expect(alerts()).toHaveLength(1));
});

it("shows a few of many alerts, and the next ones when these are answered", async () => {
  await start([11, 12, 13, 14, 15].map((id) => reminder(id, Date.now() - DAY)));
  await vi.waitFor(() => expect(alerts()).toHaveLength(3));
  press("Dismiss");
  await vi.waitFor(() =>
    expect(alerts().map(({ textContent }) => /Tea \d+/.exec(textContent)![0])).toContain("Tea 14"),
  );
});

it("doesn't react to keys while the user is typing, and restores the caret", async () => {
  const field = document.createElement("textarea");
  document.body.append(field);
  await userEvent.type(field, "Half a word");
  field.setSelectionRange(4, 4);
  await start([reminder(11, Date.now() - DAY)]);
  await vi.waitFor(() => expect(document.activeElement).toBe(alerts()[0]));
  await userEvent.keyboard(" {Enter}");
  expect(alerts()).toHaveLength(1);
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() => expect(document.activeElement).toBe(field));
  expect(field.selectionStart).toBe(4);
  field.remove();
});

it("keeps the panel and its text if a reminder can't be saved", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const row = document.createElement("div");
  row.className = "linkDetailsRow";
  row.innerHTML = "<button></button>";
  document.body.append(row);
  const onSet = vi.fn();
  await reminderDialog.open(row.querySelector("button")!, 11, { onSet }, "Tea");
  const panel = reminderDialog.template!;
  panel.querySelector("textarea")!.value = " Green ";
  panel.querySelector<HTMLElement>("[data-preset='1h']")!.click();
  answers.push(() => Response.json({ success: "false", error: "Too long." }));
  panel.querySelector<HTMLElement>(".reminderSet")!.click();
  await vi.waitFor(() => expect(panel.textContent).toContain("Too long."));
  expect([reminderDialog.isOpen, panel.querySelector("textarea")!.value]).toEqual([true, " Green "]);
  answer({ reminder_id: 7, remind_at: utc(Date.now() + 3_600_000) });
  panel.querySelector<HTMLElement>(".reminderSet")!.click();
  await vi.waitFor(() => expect(reminderDialog.isOpen).toBe(false));
  expect(onSet).toHaveBeenCalledOnce();
  const { label, note, remind_at } = posts("reminder_set").at(-1)!;
  expect([label, note]).toEqual(["Tea", "Green"]);
  expect(Math.abs(Date.parse(remind_at!) - Date.now() - 3_600_000)).toBeLessThan(5000);
  row.remove();
});

it("moves from a typed number to the button with Enter, without submitting the surrounding form", async () => {
  const form = document.createElement("form");
  form.innerHTML = `<div class="linkDetailsRow"><a class="button" tabindex="0"></a></div><button>Save</button>`;
  const submit = vi.fn((event: Event) => event.preventDefault());
  form.addEventListener("submit", submit);
  document.body.append(form);
  const onSet = vi.fn();
  await reminderDialog.open(form.querySelector("a")!, 0, { deferred: true, onSet }, "Tea");
  const minutes = reminderDialog.template!.querySelector<HTMLInputElement>(".reminderMinutes")!;
  minutes.focus();
  minutes.select();
  await userEvent.keyboard("20{Enter}");
  expect(onSet).not.toHaveBeenCalled();
  await userEvent.keyboard("{Enter}");
  expect(Math.abs(Date.parse(onSet.mock.lastCall![0].remind_at) - Date.now() - 1_200_000)).toBeLessThan(5000);
  expect(submit).not.toHaveBeenCalled();
  // Saving the form also confirms the selected time, if there is one.
  await reminderDialog.open(form.querySelector("a")!, 0, { deferred: true, onSet }, "Tea");
  reminderDialog.settle();
  expect(onSet).toHaveBeenCalledOnce();
  reminderDialog.template!.querySelector<HTMLElement>("[data-preset='1h']")!.click();
  reminderDialog.settle();
  expect(Math.abs(Date.parse(onSet.mock.lastCall![0].remind_at) - Date.now() - 3_600_000)).toBeLessThan(5000);
  form.remove();
});

it("recognizes pages with lists, and shortens addresses", () => {
  const paths = ["/a1".padEnd(31, "0"), "/w/garden/", "/accounts", "/w/", "/w/a/b"];
  expect(paths.map(isPageOfLists)).toEqual([true, true, false, false, false]);
  expect(shortAddress("https://www.a.test/")).toEqual({ host: "a.test", path: "" });
  const { path } = shortAddress(`https://a.test/${"x".repeat(60)}`);
  expect([path.length, path.at(-1)]).toEqual([48, "…"]);
});
