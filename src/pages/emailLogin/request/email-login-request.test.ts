/*
 * Checks the request helpers against a fixed time passed as an argument, so limits are tested to
 * the millisecond without timers.
 */
import { expect, it } from "vitest";
import { countdownText, newRequest, parseLink, parseRequest } from "./email-login-request.ts";

const NOW = 1_000_000;

it("continues a stored request while its code is valid or the next e-mail has to wait", () => {
  const request = newRequest("ada@example.org", NOW);
  expect(request.request).toMatch(/^[\w-]{43}$/);
  const read = (changes: object, now = NOW) => parseRequest(JSON.stringify({ ...request, ...changes }), now);
  // A request stays open while the later of its two times is greater than now, so 899,999 ms
  // passes and 900,000 does not.
  expect(read({}, NOW + 899_999)).toEqual(request);
  expect(read({}, NOW + 900_000)).toBeUndefined();
  expect(read({ resendAt: NOW + 3_600_000 }, NOW + 900_000)).toBeDefined();
  // A missing or non-numeric time becomes NaN, and NaN > now is false, so damaged times count as
  // expired.
  for (const changes of [{ request: "short" }, { email: 1 }, { deadline: "x", resendAt: undefined }]) {
    expect(read(changes)).toBeUndefined();
  }
  for (const text of [null, "null", "{", "7"]) expect(parseRequest(text, NOW)).toBeUndefined();
});

it("parses links and nothing else", () => {
  const [request, link] = ["r".repeat(43), "l".repeat(43)];
  expect(parseLink(`#${request}.${link}`)).toEqual({ request, link });
  for (const hash of ["", "#abc", `#${request}`, `#${request}.${link}x`]) expect(parseLink(hash)).toBeUndefined();
});

it.each([
  [5, "0:05"],
  [60, "1:00"],
  [3599, "59:59"],
  [3600, "1:00:00"],
  [3661, "1:01:01"],
])("formats %i seconds as %s", (seconds, text) => {
  expect(countdownText(seconds)).toBe(text);
});
