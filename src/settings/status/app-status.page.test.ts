/*
 * Runs the status button in a real browser page, with a simulated desktop bridge and simulated
 * server answers. Each test mounts the button with an initial update state, which arrives
 * asynchronously, and may then push further states through `tell`. The answers have to be set
 * before the action that requests them, because opening the popover is what loads the usage and
 * the versions. Aborting `visit` ends the button's life, so the next test starts with a new
 * controller and a new document body.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { DesktopCoreBridge, DesktopUpdateState } from "../../../shared/desktop/index.ts";
import { installBookmarks } from "../../bookmarks/index.ts";
import "../../core/styles/base.css";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import "../../manager/header.css";
import markup from "../../pages/index/index.html?raw";
import { openAccount, SECOND } from "../../server/requests/account-fixture.ts";
import { account } from "../../server/state/index.ts";
import { answers, startStatusTest } from "../version-log/server-fixture.ts";
import { mountAppStatus } from "./app-status.ts";

/**
 * A promise that never settles keeps a request pending, so only the time limit in `mountAppStatus`
 * can open the popover.
 */
const silent = () => new Promise<object>(() => {});
const NOTHING_KNOWN: DesktopUpdateState = {
  currentVersion: "1.0.0",
  latestVersion: "",
  phase: "idle",
  status: "unknown",
  downloadedVersion: "",
  downloadedUpdateReady: false,
  supported: true,
  lastUpdateCheck: 0,
  error: "",
};

let visit: AbortController;
/**
 * Set when the mounted button subscribes to the bridge, so a test can call it only after `mount`.
 */
let tell: (state: DesktopUpdateState) => void;
const bridge = {
  getUpdateState: vi.fn(async () => NOTHING_KNOWN),
  onAppUpdateState: (callback) => {
    tell = callback;
    return () => {};
  },
  upgradeApp: vi.fn(async () => ({ started: false })),
} satisfies Partial<DesktopCoreBridge>;

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const call = () => find<HTMLButtonElement>("#appStatusCall");
/**
 * The popover's element can stay in the document while it is closed, so its presence alone would
 * not prove that it is open.
 */
const isOpen = () => document.querySelector("#appStatusMenu:popover-open") !== null;

function mount(state: Partial<DesktopUpdateState> = {}): void {
  // The mocked state has to be in place first, because mounting asks for it immediately.
  bridge.getUpdateState.mockResolvedValue({ ...NOTHING_KNOWN, ...state });
  mountAppStatus(visit.signal);
}

beforeEach(() => {
  installPagePlugins();
  installBookmarks();
  startStatusTest([{ version: "1.2.0" }, { version: "1.1.0" }, { version: "1.0.0" }]);
  Object.assign(account, { layout: "user", stack: { 0: {} } });
  answers["account_usage"] = () => ({ cli_usage: { exhausted: false, reading: [], writing: [] } });
  vi.stubGlobal("dovenixDesktop", bridge);
  document.body.innerHTML = '<button id="appStatusCall" hidden>i</button><p>beside</p>';
  visit = new AbortController();
});
afterEach(() => visit.abort());

it("appears in a space that was reserved for it", () => {
  document.body.innerHTML = markup;
  // These parts are shown as they are for an open account, so that the header has its real layout
  // when positions are measured.
  for (const part of ["#header", "#newTab", "#settings", "#addBookmark"]) find(part).hidden = false;
  const place = () => find("#newTab").getBoundingClientRect().left;
  const before = place();
  mount();
  // Mounting shows the button synchronously, so no wait is needed. An unchanged left edge of its
  // neighbour means that nothing was pushed aside.
  expect([call().hidden, place()]).toEqual([false, before]);
});

it("opens even if the server doesn't respond, and shows no error in a build that can't update itself", async () => {
  answers["account_usage"] = silent;
  mount({ supported: false, error: "Update checks are not available in this app build." });
  await userEvent.click(call());
  // No update is available, so the popover waits the full 1000 ms for the usage. The default limit
  // of `waitFor` is equally long, hence 2000.
  await vi.waitFor(() => expect(isOpen()).toBe(true), 2000);
  expect(find(".app-status-line").textContent).toBe("No newer version is known.");
  expect(call().ariaBusy).toBe("false");

  // The click that closes it doesn't open it again.
  await userEvent.click(call());
  expect(isOpen()).toBe(false);
  expect(document.activeElement).toBe(call());
  // This state is a supported one, unlike the first, so its error has to be displayed.
  tell({ ...NOTHING_KNOWN, error: "No network" });
  expect(find(".app-status-line").className).toContain("error");
});

it("prevents updating before the versions have been counted, and counts again when it is reopened", async () => {
  const answer = answers["version_log"]!;
  // Makes counting the versions fail, while the update itself remains available.
  answers["version_log"] = () => {
    throw new Error();
  };
  mount({ status: "available", latestVersion: "1.2.0" });
  const update = () => find<HTMLButtonElement>(".app-status-update > .primary");
  await vi.waitFor(() => expect(call().ariaLabel).toBe("Review Dovenix update"));
  await userEvent.click(call());
  await vi.waitFor(() => expect(find(".app-status-update").textContent).toContain("could not be loaded"));
  expect(update().disabled).toBe(true);
  await userEvent.keyboard("{Escape}");
  answers["version_log"] = answer;
  // Each opening prepares the popover again, which is how the restored answer gets used.
  await userEvent.click(call());
  await vi.waitFor(() => expect(update().disabled).toBe(false));
  // Label and value are adjacent elements, so their text joins without a space. 1.1.0 and 1.2.0
  // are newer than 1.0.0, which makes two.
  expect(find(".app-status-update-metrics").textContent).toContain("Versions behind2");

  // A different latest version makes the old count invalid. The button must be disabled in the
  // same step, and enabled again once the new count is there.
  tell({ ...NOTHING_KNOWN, status: "available", latestVersion: "1.3.0" });
  expect(update().disabled).toBe(true);
  await vi.waitFor(() => expect(update().disabled).toBe(false));
  bridge.upgradeApp.mockRejectedValueOnce(new Error("No desktop update is ready to install."));
  await userEvent.click(update());
  await vi.waitFor(() => expect(find("#hard_message").textContent).toContain("The update could not finish."));
  // The popover closes before the installation starts, and the busy state is reset even though the
  // upgrade was rejected.
  expect([isOpen(), call().ariaBusy]).toEqual([false, "false"]);
});

it("stays closed if the account is closed while it opens", async () => {
  answers["account_usage"] = silent;
  mount();
  await userEvent.click(call());
  // The account changes while opening still waits for the usage. The hash no longer matches when
  // the wait is over, so the popover isn't opened, but the busy state still has to end.
  openAccount(SECOND);
  await vi.waitFor(() => expect(call().ariaBusy).toBe("false"), 2000);
  expect(isOpen()).toBe(false);
  visit.abort();
  expect(document.querySelector("#appStatusMenu")).toBeNull();
});
