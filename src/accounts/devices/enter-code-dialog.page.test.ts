import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { callProcedure, ProcedureError } from "../../server/requests/call.ts";
import { enterCode } from "./index.ts";

vi.mock(import("../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));

installPagePlugins();

const URL = "https://server.example/bookmarks/index/acc/x";
const server: Record<string, () => unknown> = {};

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(`.enterCode ${selector}`)!;
const verifyButton = () => find<HTMLButtonElement>(".submit");
const error = () => find(".field .fieldError")?.textContent;

function type(selector: string, text: string): void {
  find<HTMLInputElement>(selector).value = text;
  find(selector).dispatchEvent(new Event("input", { bubbles: true }));
}

/** Resolves with the promise for the dialog's result. */
async function open(): Promise<[Promise<boolean>]> {
  const result = enterCode("ada@example.org", URL);
  await vi.waitFor(() => expect(find(".sentTime").textContent).not.toBe(""));
  return [result];
}

/** Presses a button and waits until it is enabled again or the dialog has closed. */
async function press(selector: string): Promise<void> {
  find(selector).click();
  await vi.waitFor(() => expect(document.querySelector(".enterCode .buttonLoading")).toBeNull());
}

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true, advanceTimeDelta: 100 });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  server["login_code_send"] = () => ({ success: "true", sent: 1_800_000_000 });
  vi.mocked(callProcedure).mockImplementation(async (name) => server[name]!() as never);
});
afterEach(() => {
  document.body.dispatchEvent(new Event("unload"));
  vi.useRealTimers();
});

it("accepts six digits, repeatedly after wrong ones, and resolves with the right ones", async () => {
  const [result] = await open();
  expect(find(".sentTime").textContent).toMatch(/^sent .*\d/);
  type(".enter-code-input", "12345");
  expect(verifyButton().disabled).toBe(true);
  type(".enter-code-input", "123 456");
  expect([verifyButton().disabled, find<HTMLInputElement>(".enter-code-input").value]).toEqual([false, "123456"]);
  const wrong = { success: "false", validation: "wrong" };
  server["login_code_verify"] = () => {
    type(".enter-code-input", "123457");
    return wrong;
  };
  await press(".submit");
  expect([error(), verifyButton().disabled]).toEqual([undefined, false]);
  server["login_code_verify"] = () => wrong;
  await press(".submit");
  expect([error(), verifyButton().disabled]).toEqual(["This is not the right code.", true]);
  expect(document.activeElement).toBe(find(".enter-code-input"));
  type(".enter-code-input", "654321");
  server["login_code_verify"] = () => ({ success: "true", validation: "success", token: "" });
  await press(".submit");
  expect(await result).toBe(true);
  expect(vi.mocked(callProcedure).mock.calls.at(-1)).toEqual(["login_code_verify", { otp: "654321" }, { url: URL }]);
  expect(document.querySelector(".enterCode")).toBeNull();
});

it.each<[string, () => unknown]>([
  ["there is no response", () => Promise.reject(new ProcedureError("", 0, ""))],
  ["the response is empty", () => ({})],
])("enables the buttons again and shows the reason when %s", async (_case, answer) => {
  await open();
  type(".enter-code-input", "123456");
  server["login_code_verify"] = answer;
  await press(".submit");
  expect(error()).toContain("This did not work.");
  expect([verifyButton().disabled, find<HTMLButtonElement>(".resendCode").disabled]).toEqual([false, false]);
});

it("sends the code again, also to a corrected address, and says if that address isn't allowed", async () => {
  const [result] = await open();
  type(".enter-code-email", "ada@elsewhere.example");
  expect(document.querySelector(".enterCode.address-changed")).not.toBeNull();
  server["login_code_send"] = () => ({ success: "false", failure: "email_other" });
  await press(".resendCode");
  expect(error()).toBe("The code can only be sent to the address of your account.");
  server["login_code_send"] = () => ({ success: "true", sent: 1_800_000_060 });
  await press(".resendCode");
  expect(vi.mocked(callProcedure).mock.calls.at(-1)![1]).toEqual({ email: "ada@elsewhere.example", resend: "true" });
  expect([document.querySelector(".address-changed"), error()]).toEqual([null, undefined]);
  find(".leaveCode").click();
  expect(await result).toBe(false);
});

it("closes immediately when another window has entered the code", async () => {
  server["login_code_send"] = () => ({ success: "true", signed_in: "true" });
  expect(await enterCode("ada@example.org", URL)).toBe(true);
});
