import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { LINK, type StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { account } from "../../server/state/index.ts";
import { SlidePanel, showActionNotice, toggleSlidePanel } from "./index.ts";

installPagePlugins();

class Panel extends SlidePanel<[string]> {
  protected readonly templateHtml = `<div class="slidePanel"><input><b>[[Share =d6a0e9]]</b></div>`;
  closed = 0;

  protected override initPanel(text: string): void {
    if (!text) throw new Error("nothing to show");
    this.template!.querySelector("input")!.value = text;
  }

  protected override onClose(): void {
    this.closed++;
  }
}

let button: HTMLButtonElement;
const press = (key: string, target: Element = document.body) =>
  target.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
const shown = () => document.querySelectorAll(".slidePanel").length;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  document.body.innerHTML = `<div class="linkDetails"><div class="linkDetailsRow"><button></button></div></div>`;
  button = document.querySelector("button")!;
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

it("opens a panel below its button's row, and closes it with the button or Escape", async () => {
  const panel = new Panel();
  const opened = toggleSlidePanel(button, panel, ["a"]);
  await vi.waitFor(() => expect(panel.template?.dataset["state"]).toBe("open"));
  expect([shown(), button.classList.contains("selected"), panel.template!.textContent]).toEqual([1, true, "Share"]);
  await panel.open(button, "b");
  expect([shown(), panel.template!.querySelector("input")!.value]).toEqual([1, "a"]);

  panel.processing = true;
  press("Escape");
  vi.advanceTimersByTime(400);
  expect(panel.isOpen).toBe(true);
  panel.processing = false;
  panel.template!.querySelector("input")!.focus();
  press("Escape");
  expect(document.activeElement).toBe(button);
  vi.advanceTimersByTime(400);
  await opened;
  expect([shown(), panel.closed, panel.isOpen, button.className]).toEqual([0, 1, false, ""]);

  void toggleSlidePanel(button, panel, ["c"]);
  await vi.waitFor(() => expect(shown()).toBe(1));
  void toggleSlidePanel(button, panel, ["c"]);
  vi.advanceTimersByTime(400);
  expect(shown()).toBe(0);
});

it("handles Escape before the page, but leaves it to text fields outside the details", async () => {
  const page = new AbortController();
  const left = vi.fn();
  window.addEventListener("keydown", (event) => event.defaultPrevented || left(), { signal: page.signal });
  document.body.insertAdjacentHTML("beforeend", "<input id='search'>");
  const panel = new Panel();
  await panel.open(button, "a");
  press("Escape", document.querySelector("#search")!);
  expect([left.mock.calls.length, panel.template!.dataset["state"]]).toEqual([1, "open"]);
  press("Escape", panel.template!.querySelector("input")!);
  expect([left.mock.calls.length, panel.template!.dataset["state"]]).toEqual([1, "closed"]);
  page.abort();
  panel.destroy();
});

it("can be used again after a failure, and after its row was removed", async () => {
  const panel = new Panel();
  await expect(toggleSlidePanel(button, panel, [""])).rejects.toThrow("nothing");
  expect([shown(), panel.isOpen, button.className]).toEqual([0, false, ""]);
  await panel.open(button, "a");
  panel.template!.remove();
  panel.destroy();
  await panel.open(button, "b");
  press("Escape");
  vi.advanceTimersByTime(400);
  expect([shown(), panel.closed]).toEqual([0, 3]);
});

it("shows the confirmation for eight seconds after it was last used, and opens the location", async () => {
  const record = { stack_id: 5, is_url: LINK } as StackRecord;
  const openStack = vi.fn().mockRejectedValueOnce(new Error("gone")).mockResolvedValue(undefined);
  Object.assign(account, { proc: { search: { openStack } } });
  vi.spyOn(console, "error").mockReturnValue();
  const texts = () => [...document.querySelectorAll(".actionNoticeText")].map((text) => text.textContent);
  showActionNotice(record);
  showActionNotice(record, "Bookmark moved");
  expect(texts()).toEqual(["Bookmark moved"]);
  const show = document.querySelector<HTMLButtonElement>(".actionNotice button")!;
  show.focus();
  vi.advanceTimersByTime(9000);
  expect(texts()).toHaveLength(1);
  show.blur();
  await Promise.resolve();
  vi.advanceTimersByTime(7999);
  expect(texts()).toHaveLength(1);

  show.click();
  await vi.waitFor(() => expect(texts()).toEqual(["Bookmark moved. Its location could not be opened."]));
  show.click();
  await vi.waitFor(() => expect(texts()).toEqual([]));
  expect(openStack).toHaveBeenLastCalledWith(record, false, expect.objectContaining({ details: true }));
  showActionNotice(record);
  vi.advanceTimersByTime(8000);
  expect(texts()).toEqual([]);
});
