import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import "../../core/styles/base.css";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { startEmptyPlayer } from "./empty-player.ts";

installPagePlugins();

const act = vi.fn();
let tell: (state: unknown) => void;
const control = (name: string) => document.querySelector<HTMLButtonElement>(`[data-control="${name}"]`)!;
const usable = () =>
  [...document.querySelectorAll<HTMLButtonElement>(".media-control:enabled")]
    .filter((button) => button.checkVisibility())
    .map(({ dataset }) => dataset["control"]);

beforeEach(async () => {
  await page.viewport(400, 161);
  document.body.className = "media-desktop-compact media-desktop-controls-only reducedMotion";
  const strip = makeElement("div", "media-controls media-window-actions");
  document.body.replaceChildren(strip);
  const onQueueState = (callback: typeof tell) => {
    tell = callback;
    callback(null);
  };
  startEmptyPlayer({ act, onQueueState, dragMediaWindow() {}, setMediaMenuHeight: async () => true }, strip);
});
afterEach(() => {
  document.body.replaceChildren();
  document.body.className = "";
});

it("shows what a manager could play, and forwards every click", async () => {
  expect([usable(), control("continuous").title]).toEqual([["closeWindow"], "Play order: All folders"]);
  const choices = [{ value: "directVideo", label: "Video files" }];
  tell({ canPlay: true, choices, providers: ["none"], playbackMode: "folder", changing: "next" });
  expect(usable()).toEqual(["closeWindow", "previous", "play", "next", "continuous"]);
  expect(control("next").ariaBusy).toBe("true");

  control("play").click();
  document.querySelector<HTMLElement>(".media-brand")!.focus();
  await userEvent.keyboard("{Enter}");
  // If the last enabled provider is turned off, the filter is empty, which means all.
  control("continuous").click();
  await userEvent.keyboard("{Enter}{ArrowDown}{ArrowDown}{Enter}");
  expect(act.mock.calls).toEqual([["play"], ["manager"], ["providers", []]]);

  // Escape closes open menus one after the other, and the window last.
  act.mockClear();
  await userEvent.keyboard("{Escape}{Escape}");
  expect(act).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect(act.mock.calls).toEqual([["close"]]);
  tell(null);
  expect(usable()).toEqual(["closeWindow"]);
});
