import { expect, it, onTestFinished, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { VersionLogEntry } from "../../../shared/protocol/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { setLanguage } from "../../core/texts/translations.ts";
import { FIRST, openAccount, SECOND } from "../../server/requests/account-fixture.ts";
import "../status/app-status.css";
import { createAppStatusVersionLog, createVersionLog } from "./index.ts";
import { answers, startStatusTest } from "./server-fixture.ts";

installPagePlugins();

const release = (version: string, created = "", more: Partial<VersionLogEntry> = {}): VersionLogEntry => ({
  version,
  ...(created && { created }),
  message: `-New- What ${version} brings.`,
  ...more,
});
const shown = (list: HTMLElement, selector: string) =>
  [...list.querySelectorAll<HTMLElement>(selector)].map(({ textContent }) => textContent);

function show<List extends HTMLElement>(list: List): List {
  document.body.replaceChildren(list);
  return list;
}

it("loads older launches and years, and continues after a page that has failed", async () => {
  startStatusTest([
    release("3.1", "2026-02-01 10:00"),
    release("3.0", "2026-01-15 10:00", { launch: "true", launch_name: "Winter" }),
    release("2.9"),
    release("2.8", "2025-12-31 23:30"),
  ]);
  const log = createVersionLog();
  log.setAttribute("limit", "2");
  show(log);
  await log.load();
  expect(shown(log, "h5")).toEqual(["Version 3.1", "Version 3.0"]);
  const answer = answers["version_log"]!;
  answers["version_log"] = () => {
    throw new Error();
  };
  await userEvent.click(log.domLoadMore);
  await vi.waitFor(() => expect(log.boolLoading).toBe(false));
  expect([shown(log, "h5").length, log.domLoadMore.checkVisibility()]).toEqual([2, true]);
  answers["version_log"] = answer;
  await userEvent.click(log.domLoadMore);
  await vi.waitFor(() => expect(shown(log, "h5")).toHaveLength(4));
  expect(shown(log, ".settings-log-launch > header > h4")).toEqual(["Release Notes", "Winter", "Release Notes"]);
  // The year in the server's time zone, wherever the user is
  expect(shown(log, ".settings-log-year-heading")).toEqual(["2025"]);
  expect(log.domLoadMore.checkVisibility()).toBe(false);
});

it("shows nothing of an account that was closed, and shows errors", async () => {
  startStatusTest([release("3.1")]);
  const log = show(createVersionLog());
  const loaded = log.load();
  openAccount(SECOND);
  await loaded;
  expect(shown(log, "h5")).toEqual([]);
  openAccount(FIRST);
  answers["version_log"] = () => {
    throw new Error();
  };
  await log.load();
  expect(log.textContent).toContain("The version history could not be loaded. Try again.");
  answers["version_log"] = () => ({ more: "false" });
  await log.load();
  expect(log.textContent).toContain("No version log entries yet.");
});

it("counts each version of an update once, however many pages it takes", async () => {
  startStatusTest(["6.2", "6.1", "6.1", "6.0.10", "6.0.2", "5"].map((version) => release(version)));
  const list = show(createAppStatusVersionLog({ limit: 2 }));
  expect(await list.loadRange({ afterVersion: "6.0.2", throughVersion: "6.1" })).toEqual({ count: 2 });
  expect(shown(list, "h4")).toEqual(["6.1", "6.0.10"]);
  expect(await list.loadRange({ afterVersion: "6.2", throughVersion: "6.2" })).toEqual({ count: 0 });
  expect(list.textContent).toBe("No version log entries yet.");
});

it("shows the notes in the page's language if they are translated", async () => {
  const choose = (language: string) => setLanguage({ language, modified: Date.now() });
  onTestFinished(() => choose("en").then(() => {}));
  startStatusTest([release("2", "", { translations: { de: "-Neu- Schlagwörter." } }), release("1")]);
  const log = show(createVersionLog());
  await choose("de");
  await log.load();
  expect(shown(log, "p")).toEqual(["neu Schlagwörter.", "new What 1 brings."]);
});

it("only offers to expand long notes", async () => {
  startStatusTest([release("2", "", { message: "Long words. ".repeat(200) }), release("1")]);
  const list = show(createAppStatusVersionLog());
  list.style.cssText = "display: block; width: 300px";
  await list.load();
  const [long, short] = list.querySelectorAll<HTMLElement>("button");
  await vi.waitFor(() => expect(long!.checkVisibility()).toBe(true));
  expect(short!.checkVisibility()).toBe(false);
  const { offsetHeight } = list;
  await userEvent.click(long!);
  expect(list.offsetHeight).toBeGreaterThan(2 * offsetHeight);
  expect(long!.checkVisibility()).toBe(false);
});
