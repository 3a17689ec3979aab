import { beforeEach, describe, expect, it, vi } from "vitest";
import { forward } from "../../core/router.ts";
import { translateHtml } from "../../core/translations.ts";
import { callProcedure, ProcedureError } from "../../server/call.ts";
import markup from "./accounts.html?raw";
import { accounts } from "./accounts.ts";

vi.mock(import("../../core/router.ts"), () => ({ forward: vi.fn() }));
vi.mock(import("../../server/call.ts"), async (original) => ({ ...(await original()), callProcedure: vi.fn() }));

const HASH = "abcde12345".repeat(3);
const offline = () => Promise.reject(new ProcedureError("", 0, ""));

/** What the server answers to each procedure. */
let server: Record<string, () => unknown>;

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const textOf = (selector: string) => document.querySelector(selector)?.textContent;

/** Shows the screen; the accounts are those of the device. */
async function open(...names: string[]): Promise<void> {
  server["accounts_get"] ??= () => ({ success: "true", users: names.map((name) => ({ name, email: name, icon: "" })) });
  document.body.innerHTML = translateHtml(markup);
  await accounts();
  await vi.waitFor(() => expect(find(".entranceSheet").ariaBusy).toBeNull());
}

async function submit(view: string): Promise<void> {
  find<HTMLFormElement>(`.${view}View`).requestSubmit();
  await vi.waitFor(() => expect(find(`.${view}View .primary`).ariaBusy).toBeNull());
}

beforeEach(() => {
  document.body.dispatchEvent(new Event("unload"));
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  localStorage.clear();
  sessionStorage.clear();
  server = {};
  vi.mocked(callProcedure).mockImplementation(async (name) => server[name]!() as never);
});

describe("logging in and registering", () => {
  it("shows a refusal beside its field, where the focus goes, until somebody mends it", async () => {
    await open();
    server["login"] = () => ({ success: "false", loginRegister: "?", pass: "<i>Wrong</i>", email: "Unknown" });
    await submit("login");
    const field = find("#loginPassword");
    expect(textOf(".fieldError")).toBe("<i>Wrong</i>");
    expect(document.activeElement).toBe(field);
    expect(field.ariaInvalid).toBe("true");
    expect(textOf(`#${field.getAttribute("aria-describedby")}`)).toBe("<i>Wrong</i>");

    field.dispatchEvent(new Event("input", { bubbles: true }));
    expect(textOf(".fieldError")).toBeUndefined();
    expect(field.ariaInvalid).toBeNull();
  });

  it.each([
    ["no connection", offline, "No connection to Dovenix. Please check your network and try again."],
    ["a message for the whole form", () => ({ success: "false", form: "Closed today." }), "Closed today."],
    ["nothing that it knows", () => ({ success: "false" }), "Your account could not be created. Please try again."],
    [
      "an account without a proper address",
      () => ({ success: "true", token: "", hash: "//elsewhere.example" }),
      "Your account could not be created. Please try again.",
    ],
  ])("says so when the answer is %s", async (_case, answer, text) => {
    await open();
    server["register"] = answer;
    await submit("register");
    expect(textOf(".registerView > .fieldError")).toBe(text);
    expect(forward).not.toHaveBeenCalled();
  });

  it("keeps the session in the protected store and opens the account", async () => {
    const setProtectedValue = vi.fn(async () => {});
    vi.stubGlobal("dovenixDesktop", { getProtectedValue: vi.fn(), setProtectedValue });
    await open();
    server["login"] = () => ({ success: "true", token: "secret", hash: HASH });
    find<HTMLFormElement>(".loginView").requestSubmit();
    await vi.waitFor(() => expect(forward).toHaveBeenCalledWith(`/${HASH}`));
    expect(setProtectedValue).toHaveBeenCalledWith(expect.any(String), "secret");
    expect(JSON.stringify(localStorage)).not.toContain("secret");
  });
});

describe("choosing an account", () => {
  it("opens the chosen one", async () => {
    await open("Anna", "<b>Ben</b>");
    server["account_switch"] = () => ({ success: "true", hash: HASH });
    const row = find(".userRow:last-child");
    expect(row.querySelector(".name")?.textContent).toBe("<b>Ben</b>");
    row.click();
    await vi.waitFor(() => expect(forward).toHaveBeenCalledWith(`/${HASH}`));
    expect(callProcedure).toHaveBeenLastCalledWith("account_switch", { email: "<b>Ben</b>" });
  });

  it("brings the others back and says why when it can't be opened", async () => {
    await open("Anna", "Ben");
    server["account_switch"] = offline;
    find(".userRow").click();
    expect(document.querySelectorAll(".loading, .fadeOut")).not.toHaveLength(0);
    await vi.waitFor(() => expect(textOf("#accountsNotice .fieldError")).toContain("could not be opened"));
    expect(document.querySelectorAll(".loading, .fadeOut, .userRow[style*=transform]")).toHaveLength(0);
  });

  it("offers the list again when it could not be loaded, and logging in meanwhile", async () => {
    server["accounts_get"] = offline;
    await open();
    expect(find(".loginView").checkVisibility()).toBe(true);
    server["accounts_get"] = () => ({ success: "true", users: [{ name: "Anna", email: "a", icon: "" }] });
    find("#retryAccounts").click();
    await vi.waitFor(() => expect(textOf(".userRow .name")).toBe("Anna"));
    expect(find("#accountsNotice").hidden).toBe(true);
  });
});

it("opens the last account by itself, once a start and only in the desktop application", async () => {
  localStorage.setItem("last_access_hash", HASH);
  await open("Anna");
  expect(forward).not.toHaveBeenCalled();
  vi.stubGlobal("dovenixDesktop", {});
  await accounts();
  expect(forward).toHaveBeenCalledWith(`/${HASH}`);
  await accounts();
  expect(forward).toHaveBeenCalledOnce();
});
