import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { WebFeedShareRecord } from "../../../shared/protocol/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { event, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { ShareBox } from "./share-box.ts";

installPagePlugins();

let box: ShareBox;
const find = <Part extends HTMLElement = HTMLElement>(selector: string) => box.find<Part>(selector);
const posts = () =>
  sent.map(({ fields }) => [fields["proc"], fields["path"] ?? fields["enabled"] ?? fields["password"]]);
const looks = () =>
  ["typing", "error", "accepted", "secured"].filter((name) => box.element.classList.contains(name)).join(" ");
const notice = () => document.querySelector("#hard_message")?.textContent;

/** Sets the server's answer to the next change, with the event that belongs to it. */
function answer(fields: object, share?: Partial<WebFeedShareRecord>): void {
  answers.push(() => {
    const seq = Number(state.sync) + 1;
    const value = share ? { 2: { stack_id: 2, web_feed_name: "Garden", publish: 0, password: "", ...share } } : {};
    const news = event(seq, { table: "users", key: "web_feeds", value });
    return Response.json({ success: "true", sync_id: seq + 100, updateSync: [news], ...fields });
  });
}

/** Simulates typing. Events dispatched by the page itself are checked without a delay. */
function type(text: string, selector = ".sharePath > input"): void {
  const field = find<HTMLInputElement>(selector);
  field.value = text;
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

function show(share?: Partial<WebFeedShareRecord>): void {
  Object.assign(state, {
    webFeedBase: "https://dovenix.example",
    web_feeds: share ? { 2: { stack_id: 2, web_feed_name: "Garden", publish: 0, password: "", ...share } } : {},
  });
  box = new ShareBox(2, "Garden");
  document.body.replaceChildren(box.element);
}

beforeEach(() => void startSyncTest());
afterEach(() => {
  box.end();
  leaveAccount();
  document.querySelector("#hard_message_backdrop")?.remove();
  vi.restoreAllMocks();
});

it("names a page, and shows the resulting address", async () => {
  show();
  for (const [text, fault] of [
    ["ab-c", "At least 5 characters."],
    ["a".repeat(106), "At most 105 characters."],
    ["über uns", "Letters, digits and “-” only."],
  ] as const) {
    type(text);
    expect([looks(), find(".shareError").textContent], text).toEqual(["error", fault]);
  }
  expect([sent, find(".sharePublish").inert]).toEqual([[], true]);
  answer({ path: "my-garden" }, { path: "my-garden" });
  type("My   Garden");
  expect([looks(), find(".shareAddress").textContent]).toEqual(["typing", "dovenix.example/w/my-garden"]);
  await vi.waitFor(() => expect(looks()).toBe("accepted"));
  expect([posts(), find(".sharePublish").inert]).toEqual([[["checkShareURL", "My   Garden"]], false]);
  // Entering the same name again isn't a change.
  type("my garden");
  await vi.waitFor(() => expect(looks()).toBe("accepted"));
  expect(sent).toHaveLength(1);
});

it("uses the last name that was typed, and keeps the stored one if that is taken", async () => {
  show({ path: "garden" });
  const first = new EventTarget();
  answers.push(
    () =>
      new Promise((resolve) =>
        first.addEventListener("answer", () =>
          resolve(Response.json({ success: "true", path: "garden-1", updateSync: [] })),
        ),
      ),
  );
  answer({ path: "garden-1", taken: "true" }, { path: "garden-1" });
  type("garden 1");
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  type("garden 2");
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(sent).toHaveLength(1);
  first.dispatchEvent(new Event("answer"));
  await vi.waitFor(() => expect(looks()).toBe("error"));
  expect([posts().map(([, path]) => path), find(".shareError").textContent]).toEqual([
    ["garden 1", "garden 2"],
    "This name is already taken.",
  ]);
  expect(state.web_feeds[2]!.path).toBe("garden-1");
});

it("shows the server's state in the switch", async () => {
  show({ path: "garden", publish: 1 });
  const control = find(".sharePublish .switch");
  const isOn = () => [control.querySelector("[role=switch]")!.ariaChecked, find(".sharePublish").matches(".on")];
  const press = () =>
    control
      .querySelector<HTMLElement>("[role=switch]")!
      .dispatchEvent(new KeyboardEvent("keydown", { key: " ", bubbles: true }));
  control.querySelector<HTMLElement>("[role=switch]")!.focus();
  answers.push(() => Response.json({ success: "false" }));
  press();
  expect([control.ariaBusy, isOn()]).toEqual(["true", ["true", true]]);
  await vi.waitFor(() => expect(notice()).toContain("Others can still open it"));
  expect([control.ariaBusy, isOn()]).toEqual([null, ["true", true]]);
  document.body.click();
  answer({ publish: 0 }, { path: "garden" });
  press();
  await vi.waitFor(() => expect(isOn()).toEqual(["false", false]));
});

it("only sends a password together with a new name, and asks before changing one that others know", async () => {
  show();
  type("tidewater", ".sharePassword > input");
  answer({ path: "garden" }, { path: "garden", password: "true" });
  type("garden");
  await vi.waitFor(() => expect(looks()).toBe("accepted secured"));
  expect([sent[0]!.fields["password"], find<HTMLInputElement>(".sharePassword > input").value]).toEqual([
    "tidewater",
    "",
  ]);

  type("lamplight", ".sharePassword > input");
  answer({ path: "garden-2" }, { path: "garden-2", password: "true" });
  type("garden 2");
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(sent[1]!.fields["password"]).toBe("true");
  await vi.waitFor(() => expect(looks()).toBe("accepted secured"));
  answer({ password: "true" }, { path: "garden-2", password: "true" });
  find(".savePassword").click();
  await vi.waitFor(() => expect(document.querySelector("[role=dialog] h2")).not.toBeNull());
  document.querySelector<HTMLElement>(".promptButtons .primary")!.click();
  await vi.waitFor(() => expect(posts().at(-1)![0]).toBe("webfeed_reset_visitors"));
  expect(posts().at(-2)).toEqual(["webfeed_password", "lamplight"]);
});

it("doesn't save half a password if the user types it before the new name is saved", async () => {
  show();
  answer({ path: "garden" }, { path: "garden" });
  const field = find<HTMLInputElement>(".sharePassword > input");
  type("garden");
  field.focus();
  type("tide", ".sharePassword > input");
  await vi.waitFor(() => expect(looks()).toBe("accepted"));
  expect([sent[0]!.fields["password"], field.value]).toEqual(["", "tide"]);
  // The page is never public without it.
  answer({ password: "true" }, { path: "garden", password: "true" });
  answer({ publish: 1 }, { path: "garden", password: "true", publish: 1 });
  find(".sharePublish [role=switch]").click();
  await vi.waitFor(() => expect(find(".sharePublish").matches(".on")).toBe(true));
  expect(posts().slice(1)).toEqual([
    ["webfeed_password", "tide"],
    ["webfeed_enabled", "true"],
  ]);
});

it("saves a password with Enter before the new name is saved", async () => {
  show();
  answer({ path: "garden" }, { path: "garden" });
  answer({ password: "true" }, { path: "garden", password: "true" });
  const name = find<HTMLInputElement>(".sharePath > input");
  name.focus();
  await userEvent.keyboard("garden");
  find(".sharePassword > input").focus();
  await userEvent.keyboard("tidewater{Enter}");
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  // The user publishes the page without waiting.
  answer({ publish: 1 }, { path: "garden", password: "true", publish: 1 });
  find(".sharePublish [role=switch]").click();
  await vi.waitFor(() => expect(find(".sharePublish").matches(".on")).toBe(true));
  expect([looks(), posts()]).toEqual([
    "accepted secured",
    [
      ["checkShareURL", "garden"],
      ["webfeed_password", "tidewater"],
      ["webfeed_enabled", "true"],
    ],
  ]);
});

it("adopts changes of other windows, but keeps what the user is typing", async () => {
  show({ path: "garden" });
  const change = (share: Partial<WebFeedShareRecord>) => {
    const seq = Number(state.sync) + 1;
    const value = { 2: { stack_id: 2, web_feed_name: "Garden", publish: 0, password: "", ...share } };
    return state.proc.sync.generalUpdate!({ updateSync: [event(seq, { table: "users", key: "web_feeds", value })] });
  };
  const field = find<HTMLInputElement>(".sharePath > input");
  await change({ path: "balcony", publish: 1, password: "true" });
  expect([field.value, looks(), find(".sharePublish").matches(".on")]).toEqual(["balcony", "accepted secured", true]);
  type("bal");
  await change({ path: "terrace" });
  expect([field.value, looks()]).toEqual(["bal", "error"]);
});

it.each([
  ["a name that is already there", false],
  ["a name that is still being loaded", true],
])("protects a page with a typed password when the box is closed: %s", async (_case, isNew) => {
  show(isNew ? undefined : { path: "garden" });
  if (isNew) {
    answer({ path: "garden" }, { path: "garden" });
    type("garden");
    await vi.waitFor(() => expect(sent).toHaveLength(1));
  }
  type("true", ".sharePassword > input");
  answer({ password: "true" }, { path: "garden", password: "true" });
  void box.finish();
  box.end();
  await vi.waitFor(() => expect(posts().at(-1)).toEqual(["webfeed_password", "true"]));
});

it("doesn't send a password to the account that is opened next", async () => {
  show();
  answer({ path: "garden" }, { path: "garden" });
  type("garden");
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  type("true", ".sharePassword > input");
  const finished = box.finish();
  Object.assign(state, { hash: "b".repeat(30), web_feeds: { 2: { stack_id: 2, path: "other", password: "" } } });
  await finished;
  expect(sent).toHaveLength(1);
});
