import { expect, it } from "vitest";
import { createWire } from "./wire.ts";

const { encode, decode } = createWire();

it("restores every value that a structured clone can contain", () => {
  const shared = { name: "shared" };
  const values = {
    plain: ["text", "", 1.5, -0, Number.NaN, Number.NEGATIVE_INFINITY, true, null, undefined, 12n],
    // Arrays that look like the encoder's own format
    marks: [["undefined"], ["list", 1], { 0: "date" }],
    kinds: [new Date(0), /a+/gi, new Map([[{ key: 1 }, new Set(["entry"])]]), new RangeError("message")],
    bytes: [new Uint8Array([0, 128, 255]), new Float64Array([0.1]), new Uint8Array([1, 2]).buffer],
    twice: [shared, shared],
    ["__proto__"]: { polluted: true },
  };
  const copy = decode(encode(values)) as typeof values;
  expect(copy).toEqual(values);
  expect(copy.twice[0]).toBe(copy.twice[1]);
  expect("polluted" in copy).toBe(false);

  const cycle: { self?: unknown } = {};
  cycle.self = cycle;
  const again = decode(encode(cycle)) as typeof cycle;
  expect(again.self).toBe(again);
});

it("rejects values that a structured clone can't contain", () => {
  for (const value of [() => {}, Symbol("s"), { deep: [() => {}] }, new WeakMap(), Promise.resolve()]) {
    expect(() => encode(value)).toThrow("could not be cloned");
  }
});
