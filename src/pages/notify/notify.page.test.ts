import { afterEach, beforeEach, expect, it, vi } from "vitest";
import "../../core/styles/base.css";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { forward, go, setInAppPath } from "../../core/routing/router.ts";
import { translateHtml } from "../../core/texts/translations.ts";
import { callProcedure, ProcedureError } from "../../server/requests/call.ts";
import markup from "./notify.html?raw";
import { notify, targetPath } from "./notify.ts";

vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../../core/routing/is-framed.ts"), () => ({ isFramed: () => false }));
vi.mock(import("../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));

installPagePlugins();

const HASH = "abcde12345".repeat(3);
const answers: (() => unknown)[] = [];

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const shown = () => [...document.querySelectorAll("section[id]")].find((view) => view.checkVisibility())?.id;

function open(...replies: (() => unknown)[]): void {
  answers.push(...replies);
  go("memory");
  setInAppPath("/notify/f00d");
  document.body.innerHTML = translateHtml(markup);
  notify({}, ["notify", "f00d"]);
}

beforeEach(() => {
  vi.clearAllMocks();
  answers.length = 0;
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.mocked(callProcedure).mockImplementation(async () => (await answers.shift()!()) as never);
});
afterEach(() => document.body.dispatchEvent(new Event("unload")));

it("asks for the account's password, and opens what the notification is about", async () => {
  open(() => ({ success: "true", card: "true", name: "<b>Ada</b>", icon: "", text: "Water the garden" }));
  await vi.waitFor(() => expect(shown()).toBe("notifyCard"));
  expect([find(".notify-user-name").textContent, find(".notifyText").textContent]).toEqual([
    ...["<b>Ada</b>", "Water the garden"],
  ]);
  const logIn = (pass: string) => {
    find<HTMLInputElement>("#notifyPassword").value = pass;
    find<HTMLFormElement>("#notifyForm").requestSubmit();
  };
  answers.push(() => ({ success: "false", password: "Wrong" }));
  logIn("guess");
  await vi.waitFor(() => expect(document.querySelector(".fieldError")?.textContent).toBe("Wrong"));
  answers.push(() => ({ success: "true", hash: HASH, target: "#~/a1", token: "" }));
  logIn("right");
  await vi.waitFor(() => expect(forward).toHaveBeenCalledExactlyOnceWith(`/${HASH}#~/a1`));
  expect(vi.mocked(callProcedure).mock.calls.at(-1)![1]).toEqual({ notification_hash: "f00d", password: "right" });
});

it.each([
  [
    "continues immediately if the account is open",
    { success: "true", logged_in: "true", hash: HASH },
    undefined,
    `/${HASH}`,
  ],
  ["shows that the link has expired", { success: "false", expired: "true" }, "notifyExpired", undefined],
  ["shows that its subject no longer exists", { success: "true", gone: "true" }, "notifyGone", undefined],
])("%s", async (_case, answer, view, path) => {
  open(() => answer);
  await vi.waitFor(() => expect([shown(), vi.mocked(forward).mock.calls[0]?.[0]]).toEqual([view, path]));
});

it("allows another attempt if there is no answer", async () => {
  open(() => Promise.reject(new ProcedureError("", 0, "")));
  await vi.waitFor(() => expect(shown()).toBe("notifyFailed"));
  answers.push(() => ({ success: "false", expired: "true" }));
  find(".retryNotification").click();
  await vi.waitFor(() => expect(shown()).toBe("notifyExpired"));
});

it("doesn't follow an answer that leads outside the account", () => {
  expect(targetPath(HASH)).toBe(`/${HASH}`);
  for (const target of ["/../accounts", "@evil.example", "#a b", "?x"])
    expect(targetPath(HASH, target)).toBe(`/${HASH}`);
  expect(targetPath("https://evil.example", "")).toBe("/accounts");
});
