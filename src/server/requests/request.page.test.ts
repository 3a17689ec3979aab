import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { serverAddress } from "../../core/addresses/endpoint.ts";
import { canceledRequestError } from "../../core/errors/request-errors.ts";
import { makeRetryMarker, request } from "./request.ts";
import { installTestServices, services } from "./request-fixture.ts";
import type { AccountSaveGuard } from "./request-guard.ts";
import type { RequestParams } from "./request-params.ts";

/** The requests that were sent and the callbacks that were called, with the test's name for the request */
const log: string[] = [];
const sent: { address: string; init: RequestInit }[] = [];
let answers: (() => Response | Promise<Response>)[] = [];

function fieldsOf(init: RequestInit): Record<string, string> {
  return Object.fromEntries(init.body as URLSearchParams);
}

function headersOf(index: number): Record<string, string> {
  return sent[index]!.init.headers as Record<string, string>;
}

/** Returns a request that logs each of its callbacks. */
function logged(name: string, more: Partial<RequestParams> = {}): RequestParams {
  const note = (event: string) => {
    log.push(`${name} ${event}`);
  };
  return {
    post: { name },
    success: () => note("success"),
    failure: (_answer, status) => note(`failure ${status}`),
    response: () => note("response"),
    onDiscard: () => note("discard"),
    ...more,
  };
}

/** Returns an object with those members of a guard that `request` uses. */
function guard(controller = new AbortController()): AccountSaveGuard {
  const asked: Partial<AccountSaveGuard> = {
    isCurrent: () => !controller.signal.aborted,
    finish: vi.fn(),
    requireAllowed: () => controller.signal.throwIfAborted(),
    beforeSend: async () => {},
  };
  return asked as AccountSaveGuard;
}

const maintenance = () => Response.json({ code: "maintenance" }, { status: 503 });
const rotation = (body: object) => () =>
  Response.json(body, { status: 503, headers: { "X-Dovenix-Session-Retry": "1" } });

const realTimeout = setTimeout;

/** Advances the clock as soon as a request waits for it, because bodies are read in real time. */
async function advance(milliseconds: number): Promise<void> {
  while (!vi.getTimerCount()) await new Promise((resolve) => realTimeout(resolve, 1));
  await vi.advanceTimersByTimeAsync(milliseconds);
}

beforeEach(() => {
  log.length = sent.length = 0;
  answers = [];
  installTestServices();
  vi.spyOn(globalThis, "fetch").mockImplementation(async (address, init = {}) => {
    sent.push({ address: String(address), init });
    if (init.body instanceof URLSearchParams) log.push(`${fieldsOf(init)["name"]} sent`);
    init.signal?.throwIfAborted();
    return (await answers.shift()?.()) ?? new Response("ok");
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("follows the protocol, and posts to the server address of the path from which it was called", async () => {
  const context = {};
  let receiver: unknown;
  await request.call(context, {
    post: { title: "Grün & Blau", cursor: () => 7, icon: null, parent: undefined },
    preRequest: async ({ post }) => {
      post!["title"] = "for a repeat only";
    },
    success(this: unknown) {
      receiver = this;
    },
  });
  expect(receiver).toBe(context);
  expect(services.prepareBookmarkRequest).toHaveBeenCalledOnce();
  expect(sent[0]!.address).toBe(`${serverAddress}/accounts`);
  expect(sent[0]!.init).toMatchObject({ method: "POST", credentials: "same-origin", mode: "cors", cache: "default" });
  expect(fieldsOf(sent[0]!.init)).toEqual({ title: "Grün & Blau", cursor: "7" });
  expect(Object.entries(headersOf(0))).toEqual([
    ["Content-Type", "application/x-www-form-urlencoded; charset=UTF-8"],
    ["Accept", "text/html"],
    ["X-Dovenix-Token-Map", "1"],
    ["X-Dovenix-App-Version", "0.0.0-test"],
  ]);

  await request({ url: `${serverAddress}/w/x`, formData: new FormData(), cross: true });
  expect(headersOf(1)).not.toHaveProperty("Content-Type");
  expect(sent[1]!.init).toMatchObject({ method: "POST", credentials: "include" });
  await request({ url: `${serverAddress}/w/x` });
  expect(sent[2]!.init.method).toBe("GET");
});

it("sends the next request of a queue only after the callbacks of the previous one", async () => {
  const slow = { response: () => new Promise((resolve) => setTimeout(resolve, 20)).then(() => log.push("a response")) };
  const failing = {
    response: () => {
      throw new Error("in a callback");
    },
  };
  const results = await Promise.allSettled([
    request(logged("a", { sync: "k", ...slow })),
    request(logged("b", { sync: "k", ...failing })),
    request(logged("c", { sync: "k" })),
    request(logged("other", { sync: "other" })),
  ]);
  expect(log.filter((entry) => !entry.startsWith("other"))).toEqual(
    ["a sent", "a success", "a response", "b sent", "b success", "c sent", "c success", "c response"], //
  );
  expect(log.indexOf("other response")).toBeLessThan(log.indexOf("a response"));
  expect(results.map(({ status }) => status)).toEqual(["fulfilled", "rejected", "fulfilled", "fulfilled"]);
});

it("continues with the queue if the fields of a request can't be read", async () => {
  const broken = {
    cursor: () => {
      throw new Error("no cursor");
    },
  };
  await Promise.all([request(logged("a", { sync: "k", post: broken })), request(logged("b", { sync: "k" }))]);
  expect(log).toEqual(["a failure 0", "a response", "b sent", "b success", "b response"]);
});

it("removes an aborted request from its queue immediately, without affecting the one that is being sent", async () => {
  let answer = (_response: Response) => {};
  const slow = new Promise<Response>((resolve) => (answer = resolve));
  answers = [() => slow];
  const controller = new AbortController();
  const accountSave = guard(controller);
  const first = request(logged("a", { sync: "k" }));
  const second = request(logged("b", { sync: "k", accountSave, signal: controller.signal }));
  const third = request(logged("c", { sync: "k" }));
  controller.abort(canceledRequestError());
  expect(await second).toBeUndefined();
  expect(accountSave.finish).toHaveBeenCalledOnce();
  answer(new Response("ok"));
  await Promise.all([first, third]);
  expect(log).toEqual(["b discard", "a sent", "a success", "a response", "c sent", "c success", "c response"]);
});

it.each([
  ["session_rotation_retry", ["1/3", "2/3", "3/3"]],
  ["", ["1", "1", "1"]],
])("repeats a request three times while the session is being renewed, code %j", async (code, counts) => {
  vi.useFakeTimers();
  answers = Array(4).fill(rotation({ code }));
  const done = Promise.all([request(logged("a", { sync: "k" })), request(logged("b", { sync: "k" }))]);
  await advance(999);
  expect(sent).toHaveLength(1);
  for (const rest of [1, 1000, 1000]) await advance(rest);
  await done;
  expect([1, 2, 3].map((index) => headersOf(index)["X-Dovenix-Session-Retry"])).toEqual(counts);
  expect(log.slice(3)).toEqual(["a sent", "a failure 503", "a response", "b sent", "b success", "b response"]);
});

it("ends all requests of a queue if the server is under maintenance", async () => {
  answers = [maintenance];
  const stale = new AbortController();
  const error = vi.fn();
  const waiting = [
    request(logged("a", { sync: "k" })),
    request(logged("b", { sync: "k", settleOnMaintenance: true })),
    request(logged("save", { sync: "k", failureCategory: "bookmark-save", failure: (...all) => error(...all) })),
    request(logged("stale", { sync: "k", accountSave: guard(stale) })),
  ];
  stale.abort();
  const responses = await Promise.all(waiting);
  expect(responses.map((response) => response?.status)).toEqual([503, 503, 503, 503]);
  expect(log).toEqual(["a sent", "b failure 503", "stale discard"]);
  expect(error.mock.calls[0]![2]).toMatchObject({ name: "AbortError", code: "maintenance" });
  expect(services.showHardMessage).toHaveBeenCalledOnce();

  await request(logged("later", { sync: "k" }));
  expect(log.slice(3)).toEqual(["later sent", "later success", "later response"]);
});

it("waits and repeats the request if a callback asks for it, as long as it is still wanted", async () => {
  vi.useFakeTimers();
  answers = [() => new Response("", { status: 500 }), () => new Response("", { status: 500 })];
  let wanted = true;
  const failure = vi.fn((_answer, status) => (status ? makeRetryMarker(500, () => wanted) : undefined));
  const done = request(logged("a", { sync: "k", failure }));
  await advance(499);
  expect(sent).toHaveLength(1);
  await advance(1);
  expect(sent).toHaveLength(2);
  wanted = false;
  await advance(500);
  await done;
  expect(failure).toHaveBeenLastCalledWith(null, 0, expect.objectContaining({ name: "AbortError" }));
  expect(log).toEqual(["a sent", "a sent", "a response"]);
});

it("drops the answer to a request whose guard is no longer current, unless the callbacks check it themselves", async () => {
  for (const bookmarkCallbacksGuarded of [false, true]) {
    const controller = new AbortController();
    const accountSave = guard(controller);
    answers = [
      () => {
        controller.abort();
        return new Response("ok");
      },
    ];
    await request(logged("a", { accountSave, bookmarkCallbacksGuarded }));
    expect(accountSave.finish).toHaveBeenCalledOnce();
  }
  expect(log).toEqual(["a sent", "a discard", "a sent", "a success", "a discard"]);
});

it("gives up waiting for an answer after a while, even for an upload that blocks a queue", async () => {
  const patience = new AbortController();
  vi.spyOn(AbortSignal, "timeout").mockReturnValue(patience.signal);
  const lost = () =>
    new Promise<Response>((_resolve, reject) => {
      const { signal } = sent.at(-1)!.init;
      // Like Safari, without the signal's reason
      signal?.addEventListener("abort", () => reject(new DOMException("Fetch is aborted", "AbortError")));
    });
  const formData = new FormData();
  answers = [lost, lost];
  const all = [
    request(logged("read", { failureCategory: "account-load" })),
    request(logged("icon", { sync: "k", formData })),
    request(logged("next", { sync: "k" })),
  ];
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  patience.abort(new DOMException("", "TimeoutError"));
  await Promise.all(all);
  expect(log).toEqual(expect.arrayContaining(["read failure 0", "icon failure 0", "next success"]));
  expect(services.hard_message).toHaveBeenCalledOnce();
});

it("shows a notice if the network fails, but not after an abort or an unreadable answer", async () => {
  const failed = new TypeError("Failed to fetch");
  const offline = () => Promise.reject(failed);
  answers = [offline, offline, offline, () => new Response("<p>Bad gateway", { status: 502 })];
  await request(logged("a", { failureCategory: "bookmark-save" }));
  await request(logged("b", { failureCategory: "account-load" }));
  await request(logged("c"));
  await request(logged("d", { failureCategory: "bookmark-save", json: true }));
  await request(logged("e", { failureCategory: "bookmark-save", signal: AbortSignal.abort() }));
  expect(services.hard_message.mock.calls).toEqual([
    [
      "Changes could not be saved. Please try again.",
      { priority: "P0", category: "bookmark-save", error: failed }, //
    ],
    [expect.stringContaining("No connection"), { priority: "P0", category: "account-load", error: failed }],
  ]);
  expect(log.filter((entry) => entry.includes("failure"))).toEqual([
    "a failure 0",
    "b failure 0",
    "c failure 0",
    "d failure 502",
    "e failure 0",
  ]);
});
