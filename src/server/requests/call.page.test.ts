import { beforeEach, expect, it, vi } from "vitest";
import { serverAddress } from "../../core/addresses/endpoint.ts";
import { callProcedure } from "./call.ts";
import { installTestServices } from "./request-fixture.ts";

let answer: () => Response | Promise<Response>;

beforeEach(() => {
  installTestServices();
  vi.spyOn(globalThis, "fetch").mockImplementation(async (_address, init) => {
    init?.signal?.throwIfAborted();
    const aborted = new Promise<never>((_resolve, reject) => {
      init?.signal?.addEventListener("abort", () => reject(init.signal?.reason));
    });
    return Promise.race([answer(), aborted]);
  });
});

it("posts a procedure and resolves with its answer, even if it is a refusal", async () => {
  answer = () => Response.json({ success: "false", email: "Unknown address" });
  const reply = await callProcedure("login", { email: "a@b.example", pass: "secret" });
  expect(reply).toEqual({ success: "false", email: "Unknown address" });
  const [address, init] = vi.mocked(fetch).mock.lastCall!;
  expect(address).toBe(`${serverAddress}/accounts`);
  expect(String(init!.body)).toBe("proc=login&email=a%40b.example&pass=secret");
  expect(init!.credentials).toBe("include");
});

it.each([
  ["an error status", () => Response.json({ code: "broken" }, { status: 500 }), 500, "broken"],
  ["no JSON", () => new Response("<p>Sign in to this network"), 200, ""],
  ["maintenance", () => Response.json({ code: "maintenance" }, { status: 503 }), 503, "maintenance"],
  ["no network", () => Promise.reject(new TypeError("Failed to fetch")), 0, ""],
])("rejects if there is no usable answer: %s", async (_case, reply, status, code) => {
  answer = reply;
  await expect(callProcedure("accounts_get", {})).rejects.toMatchObject({ name: "ProcedureError", status, code });
});

it("cancels reads when their screen is closed, but lets writes finish", async () => {
  let finish = (_response: Response) => {};
  const slow = new Promise<Response>((resolve) => (finish = resolve));
  answer = () => slow;
  const read = callProcedure("accounts_get", {});
  const write = callProcedure("account_switch", { email: "a@b.example" });
  document.body.dispatchEvent(new Event("unload"));
  await expect(read).rejects.toMatchObject({ code: "bookmark_request_canceled" });
  finish(Response.json({ success: "true" }));
  expect(await write).toEqual({ success: "true" });
});
