/*
 * Drives the picker through the page as a user would: a test opens it, clicks or presses keys, and
 * then awaits the promise that the opening function returned. The helpers look the element up
 * again on each call, because rendering replaces its content, and they expect one picker at a
 * time. The tests cover the selection kept per tab, the result of each way out, and the progress
 * view that follows a choice.
 */
import { afterEach, expect, it, vi } from "vitest";
import { installFocus } from "../../core/focus/index.ts";
import { openFirstRunThemePicker, openThemeApplyProgress } from "./picker.ts";
import type { ThemePickerOptions } from "./picker-options.ts";

installFocus();

const themesOf = (...names: string[]) => names.map((name) => ({ id: name.toLowerCase(), name }));
const picker = () => document.querySelector<HTMLElement>("dovenix-theme-picker");
const find = (selector: string) => picker()!.querySelector<HTMLElement>(selector)!;
const texts = (selector: string) => [...picker()!.querySelectorAll(selector)].map(({ textContent }) => textContent);
/**
 * Keys go to the focused element and bubble from there, so a test must focus a tab before it
 * presses an arrow.
 */
const press = (key: string) =>
  document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
const choose = (id: string) => find(`[data-theme-id="${id}"]`).click();
const tabs = [
  { id: "ours", label: "Ours", themes: themesOf("Dew", "Moss") },
  { id: "mine", label: "Mine", themes: themesOf("Rain", "Snow"), selectedThemeId: "snow" },
  { id: "none", emptyText: "Nothing here" },
];

// A picker left open would be found by the helpers of the next test.
afterEach(() => picker()?.remove());

it("remembers the choice in each tab, and shows the progress until its caller closes it", async () => {
  // No tab has the id "gone", so the first one opens. It names neither a selection nor a default,
  // which makes its first theme, "dew", the selected one.
  const answer = openFirstRunThemePicker({ tabs, activeTabId: "gone" });
  expect([texts("strong"), find(".selected").dataset["themeId"]]).toEqual([["Dew", "Moss"], "dew"]);
  choose("moss");
  find('[aria-selected="true"]').focus();
  // Left from place 0 wraps around to the last tab, which shows its id because it has no label.
  press("ArrowLeft");
  expect([document.activeElement!.textContent, texts(".theme-first-run-empty")]).toEqual(["none", ["Nothing here"]]);
  expect(find(".primary").matches(":disabled")).toBe(true);
  press("ArrowLeft");
  expect(find(".selected").dataset["themeId"]).toBe("snow");
  // Two steps right from place 1 lead over place 2 back to place 0, where "moss" must still be
  // selected.
  press("ArrowRight");
  press("ArrowRight");
  expect(find(".selected").dataset["themeId"]).toBe("moss");

  find(".primary").click();
  const { close, skip, tabId, theme, updateProgress } = await answer;
  expect([skip, tabId, theme]).toEqual([false, "ours", { id: "moss", name: "Moss" }]);
  for (const [percent, shown] of [
    [140, "100%"],
    [-5, "0%"],
    [Number.NaN, "0%"],
    [76, "76%"],
  ] as const) {
    updateProgress!("Saving", percent);
    expect(texts(".theme-first-run-percent")).toEqual([shown]);
  }
  // Screen readers announce each step once, but not every percentage.
  const said = new MutationObserver(() => {});
  said.observe(find('[role="status"]'), { subtree: true, childList: true, characterData: true });
  // The label stays "Saving" and the number goes from 76 to 80, so the hidden percentage is the
  // one text that may change.
  updateProgress!("Saving", 80);
  const heard = said.takeRecords().filter(({ target }) => !(target as Element).closest("[aria-hidden=true]"));
  expect(heard).toEqual([]);
  expect(find('[role="progressbar"]').ariaLabel).toBe("Saving");
  // The progress view has no button for leaving, so Escape finds nothing to click.
  press("Escape");
  expect(picker()).not.toBeNull();
  close!();
  close!();
  expect([picker(), document.body.classList.contains("theme-first-run-open")]).toEqual([null, false]);
});

const [dew, moss] = themesOf("Dew", "Moss") as [{ id: string; name: string }, { id: string; name: string }];
/**
 * The gap must be skipped, as lists may contain null.
 */
const themes = [dew, null, moss];

// "moss" is selected in all cases, yet Skip and Close return "dew": once as the named default,
// once as the first theme.
it.each<[string, ThemePickerOptions, string, object]>([
  ["Skip returns the default theme", { defaultTheme: dew }, ".secondary", { skip: true, theme: dew }],
  ["Close returns it too", { secondaryAction: "close" }, ".secondary", { closed: true, theme: dew }],
  ["no theme", { clearLabel: "None" }, ".clear", { clear: true, tabId: "" }],
  ["going back", { onBack: async () => {}, secondaryAction: "none" }, ".back", { back: true }],
  ["a choice without a progress bar", { showApplyingState: false }, ".primary", { skip: false, theme: moss }],
])("closes with a result: %s", async (_, options, button, expected) => {
  const answer = openFirstRunThemePicker({ themes, ...options });
  choose("moss");
  find(button).click();
  expect(await answer).toMatchObject(expected);
  expect(picker()).toBeNull();
});

it("returns the selected theme even if it has no card", async () => {
  const answer = openFirstRunThemePicker({ themes, maxThemes: 1, selectedThemeId: "moss" });
  expect(texts("strong")).toEqual(["Dew"]);
  find(".primary").click();
  expect((await answer).theme).toBe(moss);
});

it("stays open if going back fails, and closes when the screen changes", async () => {
  // The error of `onBack` reaches the window as an unhandled rejection. Preventing its default
  // action keeps it from counting as a failure of the test run.
  const failed = vi.fn((event: PromiseRejectionEvent) => event.preventDefault());
  window.addEventListener("unhandledrejection", failed, { once: true });
  const onBack = () => Promise.reject(new Error("Not now"));
  const answer = openFirstRunThemePicker({ themes, onBack, secondaryAction: "none" });
  find(".back").click();
  await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce());
  expect(picker()).not.toBeNull();
  document.body.dispatchEvent(new Event("unload"));
  expect(await answer).toEqual({ back: true });
  expect(picker()).toBeNull();
});

it("shows names as they are, and cards without their pictures", async () => {
  // The name contains markup and a placeholder, and both must appear literally, also after the
  // name is filled into the progress text.
  const odd = { id: "odd", name: "<b>{name}</b>", previewDataUrl: "data:image/png;base64,AAAA" };
  void openFirstRunThemePicker({ themes: [odd] });
  await vi.waitFor(() => expect(find(".themePicture").childElementCount).toBe(0));
  expect(texts("strong")).toEqual([odd.name]);
  picker()!.remove();
  const { close } = openThemeApplyProgress({ theme: odd });
  expect(find("p").textContent).toContain("<b>{name}</b>");
  close();
});
