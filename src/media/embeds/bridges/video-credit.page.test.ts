/*
 * Checks which video ids lead to a request, which answers become a credit, and what is reported
 * when none arrives. `start` replaces `fetch` with a version that stays pending, so each test
 * decides when, in which order and with what a request is answered. Reports and warnings are
 * collected for comparison. The tests await the promises of `update`, because a credit is reported
 * just before they resolve.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { PlayerReport } from "../../types/index.ts";
import { VideoCredit } from "./video-credit.ts";

/**
 * Both have the 11 characters that `update` requires.
 */
const FIRST = "aaaaaaaaaaa";
const SECOND = "bbbbbbbbbbb";
const answer = { title: "Harbour", author_name: "Ann", author_url: "https://www.youtube.com/@ann" };

/** Every request waits until the test answers it. */
function start() {
  const requests: { url: string; answer(body: unknown, status?: number): void }[] = [];
  vi.spyOn(window, "fetch").mockImplementation(
    (url, init) =>
      new Promise((resolve, reject) => {
        // Like the real `fetch`, this rejects with the signal's reason. That is how the credit
        // tells a replaced request from a timeout.
        init?.signal?.addEventListener("abort", () => reject(init.signal?.reason));
        requests.push({
          url: String(url),
          // A string is sent as it is, so that a test can answer with broken JSON.
          answer: (body, status = 200) =>
            resolve(new Response(typeof body === "string" ? body : JSON.stringify(body), { status })),
        });
      }),
  );
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const reports: PlayerReport[] = [];
  const credit = new VideoCredit({ onState: (report) => void reports.push(report) });
  return { credit, reports, requests, warn };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("requests each video once, and uses only the latest answer", async () => {
  const { credit, reports, requests, warn } = start();
  // `update` runs synchronously up to its request, so the requests can be counted without waiting.
  // The repeated id, those with 5 and 12 characters and the missing one are skipped.
  const updates = [FIRST, FIRST, "short", `${FIRST}a`, undefined, SECOND].map((id) => credit.update(id));
  expect(requests.map(({ url }) => new URL(url).searchParams.get("url"))).toEqual([
    `https://www.youtube.com/watch?v=${FIRST}`,
    `https://www.youtube.com/watch?v=${SECOND}`,
  ]);
  requests[1]!.answer(answer);
  // This request was already rejected when the second one replaced it, so its answer has no
  // effect.
  requests[0]!.answer({ ...answer, title: "Too late" });
  await Promise.all(updates);
  const url = `https://www.youtube.com/watch?v=${SECOND}`;
  const attribution = { title: "Harbour", creator: "Ann", url, creatorUrl: answer.author_url };
  // Each of the two requests first clears the credit. Only the second one then fills it.
  expect(reports).toEqual([{ attribution: null }, { attribution: null }, { attribution }]);
  expect(warn).not.toHaveBeenCalled();
  credit.destroy();
  void credit.update(FIRST);
  expect(requests).toHaveLength(2);
});

it("links a channel only to an address of its own", async () => {
  const { credit, reports, requests } = start();
  const site = "https://www.youtube.com";
  const channels = {
    [`${site}/@ann/`]: true,
    "https://youtube.com/c/ann": true,
    [`${site}/channel/UC1/`]: true,
    [`${site}/@ann/videos`]: false,
    [`${site}/ann`]: false,
    [`${site}/@ann?next=x`]: false,
    "http://www.youtube.com/@ann": false,
    "https://ann@www.youtube.com/@ann": false,
    "https://www.youtube.com.example/@ann": false,
    "": false,
  };
  for (const [index, [author_url, named]] of Object.entries(channels).entries()) {
    // Every address needs an id of its own, since a repeated one isn't requested: index 3 becomes
    // "aaaaaaaaaa3".
    const update = credit.update(`${index}`.padStart(11, "a"));
    requests[index]!.answer({ ...answer, author_url });
    await update;
    // The address is part of both sides, so that a failed comparison shows which one it was.
    expect([author_url, Boolean(reports.at(-1)?.attribution)]).toEqual([author_url, named]);
  }
});

it("leaves the credit empty if there is no valid answer in time", async () => {
  const { credit, reports, requests, warn } = start();
  const bodies = [
    ["{", 200],
    [answer, 404],
    [{ ...answer, more: "x".repeat(70_000) }, 200],
  ] as const;
  for (const [index, [body, status]] of bodies.entries()) {
    const update = credit.update(`${index}`.padStart(11, "a"));
    requests[index]!.answer(body, status);
    await update;
  }
  // Mocked only now, but before `update` sets its timer, which would otherwise run in real time.
  vi.useFakeTimers();
  const late = credit.update(SECOND);
  vi.advanceTimersByTime(8000);
  await late;
  // Three unusable answers and one timeout. None of them adds a report to the null that each
  // request starts with.
  expect(warn).toHaveBeenCalledTimes(4);
  expect(reports).toEqual(Array(4).fill({ attribution: null }));
});
