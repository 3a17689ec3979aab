import { expect, it, vi } from "vitest";
import { hard_message, markErrorHandled, showHardMessage } from "./notices.ts";

const shown = () => [...document.querySelectorAll(".show > #hard_message")].map((notice) => notice.textContent);

it("shows failures that concern people, each error once", () => {
  const options = { priority: "P0", category: "page-load" };
  const error = new Error();
  const canceled = Object.assign(new Error(), { code: "bookmark_request_canceled" });
  expect(hard_message("quiet", { ...options, priority: "P1", error })).toBeNull();
  expect(hard_message("quiet", { ...options, category: "icons", error })).toBeNull();
  expect(hard_message("quiet", { ...options, error: canceled })).toBeNull();
  expect(hard_message("quiet", { ...options, error: markErrorHandled(new Error()) })).toBeNull();
  expect(shown()).toEqual([]);
  expect(hard_message("<b>loud</b>", { ...options, error })).not.toBeNull();
  expect(shown()).toEqual(["<b>loud</b>"]);
  expect(hard_message("again", { ...options, error })).toBeNull();
});

it("closes at the next click anywhere, and only the latest notice", () => {
  const closed = vi.fn();
  showHardMessage("first", closed);
  showHardMessage("second", closed);
  expect(shown()).toEqual(["second"]);
  document.body.click();
  document.body.click();
  expect(shown()).toEqual([]);
  expect(closed).toHaveBeenCalledOnce();
});
