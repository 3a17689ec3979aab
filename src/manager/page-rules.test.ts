import { expect, it } from "vitest";
import { makeStackMap } from "../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord } from "../../shared/bookmarks/stack-record.ts";
import type { LoadAnswer } from "../../shared/protocol/index.ts";
import { AccountReader, parseAnswerStart } from "./early-look.ts";
import { knowsApplication } from "./feedback-rule.ts";
import { createKeyboardNavigationTracker } from "./keyboard-navigation-tracker.ts";

const record = (stack_id: number, parent_id: number, nickname = "") =>
  ({ stack_id, parent_id, order_id: 1, is_url: parent_id ? LINK : FOLDER, nickname }) as StackRecord;

it("finds the first folder in the beginning of an answer, even if titles contain JSON", () => {
  const odd = ']},"7":{"7":[{ "stack":{"0":{';
  const answer = (records: StackRecord[]) =>
    JSON.stringify({
      success: "true",
      hash: "a",
      name: odd,
      settings: { ui: { stack: 1 } },
      sync: 7,
      stack: makeStackMap(records),
    });
  const root = [record(1, 0, odd), record(2, 0, "Ünïcödé 🔥")];
  const inFolder = [record(3, 1, odd), record(4, 2)];
  const whole = answer([...root, ...inFolder]);
  const end = whole.indexOf('"1":{"3"');
  const expected = JSON.parse(answer(root)) as LoadAnswer;
  expect(parseAnswerStart(whole)).toEqual(expected);
  expect(parseAnswerStart(whole.slice(0, end + 20))).toEqual(expected);
  expect(parseAnswerStart(whole.slice(0, end - 5))).toBeUndefined();
  // The quick bar comes before the first folder.
  const bar = whole.replace('"stack":{"0"', '"stack":{"-1":{"9":[{"stack_id":9}]},"0"');
  expect(Object.keys(parseAnswerStart(bar)!.stack).sort()).toEqual(["-1", "0"]);
  // An answer in another order can only be read when it is complete.
  expect(
    parseAnswerStart(`{"stack":${JSON.stringify(makeStackMap([...root, ...inFolder]))},"hash":"a"}`),
  ).toBeUndefined();
  expect(parseAnswerStart('{"success":"false"}')).toBeUndefined();
});

it("reads a large answer in parts that end anywhere, and passes on its beginning once", async () => {
  const odd = '}]},"7":{"7":[{ ü🔥';
  const folders = Array.from({ length: 300 }, (_, index) => record(index + 1, 0, odd));
  const links = Array.from({ length: 9000 }, (_, index) => record(1000 + index, 1 + (index % 300), odd));
  // This folder is longer than any part.
  for (const link of links.slice(0, 4000)) link.parent_id = 40;
  const answer = { success: "true", hash: "a", settings: {}, sync: 7, stack: makeStackMap([...folders, ...links]) };
  const read = async (value: object, size: number) => {
    const looks: LoadAnswer[] = [];
    const reader = new AccountReader(
      (beginning) => looks.push(beginning),
      () => undefined,
    );
    const bytes = new TextEncoder().encode(JSON.stringify(value));
    const body = new ReadableStream({
      start(controller) {
        for (let at = 0; at < bytes.length; at += size) controller.enqueue(bytes.slice(at, at + size));
        controller.close();
      },
    });
    const text = await reader.read(new Response(body));
    return { length: text.length, looks, whole: reader.complete(JSON.parse(text)) };
  };
  for (const size of [9973, 10_000_000]) {
    const { length, looks, whole } = await read(answer, size);
    expect(whole).toEqual(answer);
    expect(looks.map(({ stack }) => Object.keys(stack))).toEqual([["0"]]);
    expect(length).toBeLessThan(500_000);
  }
  expect((await read({ success: "false", error: "x".repeat(300_000) }, 9973)).whole).toMatchObject({
    success: "false",
  });
});

it("recognizes keys that move the focus", () => {
  const press = (key: string, more = {}) => ({
    key,
    code: key,
    altKey: false,
    ctrlKey: false,
    metaKey: false,
    ...more,
  });
  const tracker = createKeyboardNavigationTracker();
  tracker.keydown(press("a"));
  tracker.keydown(press("ArrowUp", { ctrlKey: true }));
  expect(tracker.isKeyboardNavigationActive()).toBe(false);
  tracker.keydown(press("ArrowUp"));
  tracker.keydown(press("Tab"));
  tracker.keyup(press("ArrowUp", { ctrlKey: true }));
  expect(tracker.isKeyboardNavigationActive()).toBe(true);
  tracker.reset();
  expect(tracker.isKeyboardNavigationActive()).toBe(false);
});

it("asks for feedback only if the user knows the application", () => {
  const now = Date.UTC(2030, 0, 10);
  const stack = (links: number) =>
    makeStackMap([record(1, 0), ...Array.from({ length: links }, (_, index) => record(index + 2, 1))]);
  const knows = (more: Partial<LoadAnswer>) =>
    knowsApplication({ created: now / 1000 - 4 * 86400, login_count: 3, stack: stack(30), ...more } as LoadAnswer, now);
  expect(knows({})).toBe(true);
  expect([{ stack: stack(29) }, { login_count: 4 }, { created: now / 1000 - 2 * 86400 }].map(knows)).toEqual(
    Array(3).fill(false),
  );
});
