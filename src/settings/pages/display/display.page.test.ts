import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../../../core/styles/base.css";
import { installLook, percentToSlider, sliderToPercent } from "../../../lists/look/index.ts";
import { leaveAccount, sent } from "../../../server/requests/account-fixture.ts";
import { sendSettings, settingsLoaded } from "../../../server/state/index.ts";
import { answerNext, event, startSyncTest, state } from "../../../server/sync/sync-fixture.ts";
import { displayRows } from "./index.ts";

installLook();

let ended: AbortController;
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
/** The button that shows and hides a control */
const line = (control: string) => find(`.settings-control-accordion:has(${control}) > button`);
const isOpen = (control: string) => line(control).ariaExpanded === "true";

/** Applies a change made in another window. */
async function choose(key: string, value: unknown): Promise<void> {
  const seq = Number(state.sync) + 1;
  answerNext({ updateSync: [event(seq, { table: "settings", key, value })] });
  await state.proc.sync.pingUpdate!({ force: true });
  await state.proc.sync.settled!();
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  document.body.innerHTML = `<div id="background"></div><div id="menuStack"><section class="menuList"></section></div>
    <main style="width: 360px"></main>`;
  Object.assign(find("#menuStack"), { scrollPort: find("#menuStack") });
  document.body.classList.add("has-background-image");
  startSyncTest();
  state.settings.display = { backgroundBrightness: 300, mixBlendMode: "off" };
  settingsLoaded();
  ended = new AbortController();
  for (const row of displayRows) {
    const holder = document.createElement("div");
    find("main").append(holder);
    await row.mount(holder, ended.signal);
  }
});
afterEach(() => {
  ended.abort();
  leaveAccount();
  document.body.replaceChildren();
  document.body.removeAttribute("class");
  vi.useRealTimers();
});

it("has places for brightness values up to three times the picture's own", () => {
  expect([0, 49, 50, 75, 99].map(sliderToPercent)).toEqual([0, 98, 100, 200, 296]);
  expect([0, 98, 100, 200, 296, 300, undefined].map(percentToSlider)).toEqual([0, 49, 50, 75, 99, 99, 50]);
});

it("shows a slider if its value isn't the default, or while it is being moved", async () => {
  const [slider, handle] = ["#backgroundBrightnessSlider", "#backgroundBrightnessSlider > span"];
  expect([isOpen(slider), find(handle).ariaValueText, isOpen("#backgroundBlurSlider")]).toEqual([true, "296 %", false]);
  await choose("backgroundBrightness", 100);
  expect([isOpen(slider), find(handle).ariaValueText]).toEqual([false, "100 %"]);

  line(slider).click();
  find(handle).focus();
  await userEvent.keyboard("{ArrowRight}");
  expect(find("#background").style.filter).toBe("brightness(104%)");
  await userEvent.keyboard("{ArrowLeft}");
  expect([isOpen(slider), find("#background").style.filter]).toEqual([true, ""]);

  await userEvent.keyboard("{Home}");
  line(slider).click();
  expect([isOpen(slider), find("#background").style.filter]).toEqual([false, ""]);
  // The server already has this value, but may have received another one in between.
  await vi.advanceTimersByTimeAsync(1000);
  expect(sent.at(-1)!.fields).toMatchObject({ proc: "backgroundBrightness", value: "100" });
});

it("shows a color on the lists while it is being picked, and remembers it when it is turned off", async () => {
  const picker = find("#stackBackgroundColorPicker") as HTMLElementTagNameMap["dovenix-color-picker"];
  const list = find(".menuList");
  const ofPage = () => document.body.style.getPropertyValue("--stack-surface");
  line("#stackBackgroundColorPicker").click();
  expect([document.body.classList.contains("stack-background-custom"), ofPage()]).toEqual([
    true,
    "rgba(39, 39, 39, 1)",
  ]);
  picker.shadowRoot!.querySelector<HTMLElement>("[data-color='#ffffff']")!.click();
  expect([list.style.backgroundColor, ofPage()]).toEqual(["rgb(255, 255, 255)", "rgba(39, 39, 39, 1)"]);
  await expect.poll(() => list.style.getPropertyValue("--stack-surface")).toBe("rgba(255, 255, 255, 1)");
  await vi.advanceTimersByTimeAsync(1000);
  expect([list.style.cssText, ofPage()]).toEqual(["", "rgba(255, 255, 255, 1)"]);

  expect(await sendSettings()).toBe(true);
  await choose("stackBackgroundOpacity", 30);
  expect([list.style.backgroundColor, picker.value, picker.transparency]).toEqual(
    ["rgba(255, 255, 255, 0.3)", "#ffffff", 70], //
  );
  await choose("stackBackgroundEnabled", 0);
  expect([isOpen("#stackBackgroundColorPicker"), picker.value, list.style.cssText]).toEqual([false, "#ffffff", ""]);
});

it("starts with text that is readable on a light page, and restores the user's choice", () => {
  const picker = find("#stackTextColorPicker") as HTMLElementTagNameMap["dovenix-color-picker"];
  find(".menuList").style.color = "#222222";
  line("#stackTextColorPicker").click();
  expect(picker.value).toBe("#222222");
  picker.shadowRoot!.querySelector<HTMLElement>("[data-color='#ffffff']")!.click();
  for (const _time of ["off", "on"]) line("#stackTextColorPicker").click();
  expect([isOpen("#stackTextColorPicker"), picker.value]).toEqual([true, "#ffffff"]);
});

it("goes through all blend modes with the keyboard, from off to off", async () => {
  const mixed = () => find("#menuStack").style.getPropertyValue("--list-mix");
  find("#mixSliderSelectNone").focus();
  const seen: string[] = [];
  for (const key of ["{Backspace}", "{Enter}", " ", "{Shift>}{Enter}{/Shift}", "{Backspace}"]) {
    await userEvent.keyboard(key);
    seen.push(mixed());
  }
  expect(seen).toEqual(["", "color-burn", "color-dodge", "color-burn", ""]);
  await choose("mixBlendMode", "soft-light");
  expect([mixed(), document.activeElement!.id]).toEqual(["", "mixSliderSelectNone"]);
  await vi.advanceTimersByTimeAsync(1000);
  await choose("mixBlendMode", "soft-light");
  expect([mixed(), find("#mixSlider .selected").textContent]).toEqual(["soft-light", "Soft light"]);
  await userEvent.keyboard("{Enter}");
  expect([mixed(), isOpen("#mixSlider")]).toEqual(["", false]);
});
