/*
 * Drives startWidgetPage through a fake bridge and a provider whose player belongs to the test.
 * Commands go in through tell(), and what the page reports comes back in an array that is compared
 * in full, so both the order and the absence of repeated reports are checked. The callbacks of the
 * player are taken from the options that build() received, which exist only once a load command
 * has reached it. Each started page must end before the next test, since it listens to the shared
 * window and has a running interval.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { SharedWidgetCommand, SharedWidgetStatus } from "../../../shared/desktop/index.ts";
import { defineEmbedProvider, embedProviders } from "../embeds/index.ts";
import type { EmbedBuildOptions, EmbedHandle, PlayerController } from "../types/index.ts";
import { startWidgetPage } from "./widget-page.ts";

/**
 * The key must be one that providerControlKind() knows, although the provider itself is replaced:
 * without a kind, the page builds nothing, and only a "controlled" one lets it claim the system's
 * controls.
 */
const LOAD = { load: { provider: "youtube", id: "harbour", autoplay: false } };

/** The page with a player supplied by the test, and everything it reports except positions */
function start(build: (id: string, options: EmbedBuildOptions) => EmbedHandle, playerReadiness = true) {
  const reports: SharedWidgetStatus[] = [];
  let tell: (command: SharedWidgetCommand) => void = () => {};
  const provider = defineEmbedProvider({
    name: "Lichtspiel",
    patterns: [],
    skeleton: () => ({ shape: "video" }),
    playerReadiness,
    load: async () => ({ build }),
  });
  vi.spyOn(embedProviders, "get").mockReturnValue(provider);
  startWidgetPage({
    // Positions arrive on an interval, so their number depends on timing and would make exact
    // comparisons of the reports impossible.
    status: (report) => void ("position" in report || reports.push(report)),
    onCommand(callback) {
      tell = callback;
      return () => {};
    },
  });
  return { reports, tell: (command: SharedWidgetCommand) => tell(command) };
}

/** A frame that the test controls through its build options */
function framePlayer() {
  const element = document.createElement("iframe");
  element.srcdoc = "<p>A player</p>";
  const destroy = vi.fn();
  const build = vi.fn((_id: string, _options: EmbedBuildOptions): EmbedHandle => ({ element, destroy }));
  // Call options() only after the player was built; before that, there is no last call to read
  // from.
  return { build, destroy, element, options: () => build.mock.lastCall![1] };
}

const controller = (more: Partial<PlayerController> = {}): PlayerController => ({
  play: vi.fn(),
  pause: vi.fn(),
  position: 0,
  ...more,
});

afterEach(() => {
  // Ending the page comes first, while fake timers may still be installed, so that its timeout is
  // cleared on the same clock that created it.
  window.dispatchEvent(new Event("pagehide"));
  document.body.replaceChildren();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("builds the first player it is told to, controls it, and ends it with the page", async () => {
  const player = framePlayer();
  const { reports, tell } = start(player.build);
  tell(LOAD);
  // The page accepts one load. This second one, with another id and autoplay, must leave no trace
  // in the calls of build().
  tell({ load: { ...LOAD.load, id: "ferry", autoplay: true } });
  await vi.waitFor(() => expect(player.element.isConnected).toBe(true));
  expect(player.build.mock.calls.map(([id, { autoplay }]) => [id, autoplay])).toEqual([["harbour", false]]);
  expect(player.element.getAttribute("sandbox")).not.toContain("top-navigation");

  const { onController, onEnded, onReady, onState } = player.options();
  const seek = vi.fn();
  const driven = controller({ seek });
  onController!(driven);
  onReady!();
  onState!({ playing: true });
  // Four commands lead to two calls: this controller has no restart(), so that one is skipped, and
  // a seek to NaN is dropped before it reaches the player.
  tell({ action: "play" });
  tell({ action: "restart" });
  tell({ action: "seek", value: 4 });
  tell({ action: "seek", value: Number.NaN });
  expect(driven.play).toHaveBeenCalledOnce();
  expect(seek.mock.calls).toEqual([[4]]);
  onEnded!();
  // The frame is reloaded, and the player returns.
  onController!(null);
  tell({ action: "pause" });
  expect(driven.pause).not.toHaveBeenCalled();
  onController!(driven);
  const capabilities = ["play", "pause", "seek"];
  // Capabilities are reported only when they change: three names, none while the controller is
  // gone, and the same three when it returns. The interval that also checks them adds nothing.
  expect(reports).toEqual([
    { capabilities },
    { ready: true },
    { playing: true },
    { playing: false, ended: true },
    { capabilities: [] },
    { capabilities },
  ]);

  window.dispatchEvent(new Event("pagehide"));
  expect(player.destroy).toHaveBeenCalledOnce();
  // A player may still call back after the page has ended. Such a report is dropped, so the count
  // stays at six.
  onState!({ playing: true });
  expect(reports).toHaveLength(6);
});

it("reports the failure of a player once", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Only timeouts are faked, which lets the test skip the long wait for the silent player.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const broken = start(() => {
    throw new Error("There is no such film.");
  });
  // This has to precede the second start(), which replaces the provider. The page looks the
  // provider up as soon as it takes the command.
  broken.tell(LOAD);
  const silent = framePlayer();
  const { reports, tell } = start(silent.build);
  tell(LOAD);
  await vi.waitUntil(() => silent.element.isConnected);
  vi.advanceTimersByTime(22_000);
  // The failed build has cleared its timeout, so advancing the clock doesn't add a second failure
  // here.
  expect(broken.reports).toEqual([{ failed: true, failureReason: "provider-build" }]);
  expect(reports).toEqual([{ failed: true, failureReason: "provider-timeout" }]);
  // A timeout isn't final: a player that becomes ready late is still reported as ready.
  silent.options().onReady!();
  expect(reports.at(-1)).toEqual({ ready: true });
});

it("reports the use of the system's controls once it has them", async () => {
  const handlers = new Map<string, (() => void) | null>();
  vi.spyOn(navigator.mediaSession, "setActionHandler").mockImplementation((name, handler) => {
    handlers.set(name, handler as () => void);
  });
  const player = framePlayer();
  const { reports, tell } = start(player.build);
  // Before the load, the page doesn't know whether its player can be controlled, so it claims
  // nothing and the command has to be repeated later.
  tell({ retained: true });
  expect(handlers.size).toBe(0);
  tell(LOAD);
  await vi.waitFor(() => expect(player.element.isConnected).toBe(true));
  tell({ retained: true });
  handlers.get("nexttrack")!();
  // The system's "nexttrack" is passed on as "next". Nothing else is listed because, with
  // playerReadiness, the loading of the frame doesn't count as ready.
  expect(reports).toEqual([{ systemAction: "next" }]);
});
