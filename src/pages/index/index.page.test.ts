import { beforeEach, expect, it, vi } from "vitest";
import { forward, routeInPlace } from "../../core/router.ts";
import { AppState } from "../../server/app-state.ts";
import { callProcedure, ProcedureError } from "../../server/call.ts";
import markup from "./index.html?raw";
import { index } from "./index.ts";

vi.mock(import("../../core/router.ts"), () => ({ forward: vi.fn(), routeInPlace: vi.fn() }));
vi.mock(import("../../server/call.ts"), async (original) => ({ ...(await original()), callProcedure: vi.fn() }));

const HASH = "abcde12345".repeat(3);
const account = { success: "true", hash: HASH, name: "<b>Anna</b>", stack: {}, sync: 7 };

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;

/** The markup arrives as it is written, untranslated. */
async function open(answer: unknown): Promise<void> {
  vi.mocked(callProcedure).mockImplementation(async () => {
    if (answer instanceof Error) throw answer;
    return answer as never;
  });
  document.body.innerHTML = markup;
  index();
  await vi.waitFor(() => expect(find("main").ariaBusy).toBeNull());
}

beforeEach(() => {
  document.body.dispatchEvent(new Event("unload"));
  vi.clearAllMocks();
  localStorage.clear();
});

it("holds the loaded account and shows its name", async () => {
  await open(account);
  expect(AppState.bookmarks).toMatchObject({ hash: HASH, sync: 7, loaded: true });
  expect(find(".accountName").textContent).toBe("<b>Anna</b>");
  expect(find("#account").textContent).not.toContain("[[");
  expect(localStorage.getItem("last_access_hash")).toBe(HASH);
});

it.each([
  ["unreachable", new ProcedureError("", 0, "")],
  ["failed", new ProcedureError("", 500, "")],
  ["failed", { success: "false" }],
  ["signedOut", { success: "false", redirect_to_login: "true" }],
])("says why nothing opens: %s", async (reason, answer) => {
  await open(answer);
  const sheets = [...document.querySelectorAll<HTMLElement>(".menuList")].filter((sheet) => !sheet.hidden);
  expect(sheets.map((sheet) => sheet.dataset["reason"])).toEqual([reason]);
});

it("loads again when asked to", async () => {
  await open(new ProcedureError("", 0, ""));
  vi.mocked(callProcedure).mockResolvedValue(account as never);
  find('[data-reason="unreachable"] .retryLoad').click();
  await vi.waitFor(() => expect(find("#account").hidden).toBe(false));
  expect(find('[data-reason="unreachable"]').hidden).toBe(true);
});

it("hands an unknown address to the page for it", async () => {
  await open({ success: "false", not_found: "true" });
  expect(routeInPlace).toHaveBeenCalledWith("/error/collection404");
});

it("forgets the account when somebody switches, so that the next start asks", async () => {
  await open(account);
  find(".accountActionsToggle").click();
  expect(find(".accountActionsToggle").ariaExpanded).toBe("true");
  find(".accountMenu .accountChange").click();
  expect(forward).toHaveBeenCalledWith("/accounts");
  expect(localStorage.getItem("last_access_hash")).toBe("");
});
