/*
 * Tests how players share the media keys and the playback state of the system, and how a media
 * element is controlled. Claims are made and released in different orders, with key presses as
 * events on the page. The element gets made-up ranges and durations in one test, and plays a real
 * film in the other.
 */
import { afterEach, expect, it, vi } from "vitest";
import filmAddress from "../row/film.mp4?url";
import type { PlayerController } from "../types/index.ts";
import { controlMediaElement } from "./control-media-element.ts";
import { claimSystemMediaSession, type SystemMediaClaim, setSystemPlaybackState } from "./system-media-session.ts";

const claims: SystemMediaClaim[] = [];
afterEach(() => {
  // Emptying the list while releasing keeps a claim from being released again after the next test.
  for (const release of claims.splice(0)) release();
});

/**
 * Returns false if a handler has prevented the default action, which means that the key was used.
 */
function press(key: string, init: KeyboardEventInit = {}): boolean {
  return document.body.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...init }));
}

it("gives the media keys to the player that has claimed them last", () => {
  const [first, second] = [{}, {}];
  const [play, next, pause] = [vi.fn(), vi.fn(), vi.fn()];
  claims.push(claimSystemMediaSession(first, { play, toggle: play }, true));
  expect(press("MediaPlayPause")).toBe(false);
  expect(play).toHaveBeenCalledOnce();

  claims.push(claimSystemMediaSession(second, { next, pause }));
  expect([claims[0]!.isCurrent(), claims[1]!.isCurrent()]).toEqual([false, true]);
  // Keys without a handler are passed on to the page.
  expect(press("MediaPlayPause")).toBe(true);
  // Some keys are only known by their code, so this press has to count as "next".
  press("Unidentified", { code: "MediaTrackNext" });
  // A repeated press is kept from the page but doesn't skip again, so "next" is still called once
  // in total.
  expect(press("MediaTrackNext", { repeat: true })).toBe(false);
  expect([play.mock.calls.length, next.mock.calls.length]).toEqual([1, 1]);

  // The first player no longer holds the session, so its state must not show. Releasing its claim
  // must not disturb the second one either.
  setSystemPlaybackState(first, true);
  claims[0]!();
  expect([claims[1]!.isCurrent(), navigator.mediaSession.playbackState]).toEqual([true, "paused"]);
  setSystemPlaybackState(second, true);
  expect(navigator.mediaSession.playbackState).toBe("playing");
  // With the last claim gone, keys reach the page again and the system shows no playback.
  claims[1]!();
  expect([press("MediaTrackNext"), navigator.mediaSession.playbackState]).toEqual([true, "none"]);
});

it("restarts an element, and seeks only within its media", () => {
  const media = document.createElement("video");
  let ranges: [number, number][] = [];
  let duration = Number.NaN;
  const ended = vi.fn();
  Object.defineProperties(media, {
    currentTime: { value: 7, writable: true },
    duration: { get: () => duration },
    seekable: {
      // The ranges are read at each access, so the test can replace them while the controller is
      // in use.
      get: () => ({
        length: ranges.length,
        start: (at: number) => ranges[at]![0],
        end: (at: number) => ranges[at]![1],
      }),
    },
  });
  const { promise, resolve } =
    Promise.withResolvers<Parameters<Parameters<typeof controlMediaElement>[1]["onController"]>[0]>();
  const detach = controlMediaElement(media, { onController: resolve, onEnded: ended });
  return promise.then((controller) => {
    const abilities = () => [Boolean(controller!.restart), Boolean(controller!.seek)];
    expect(abilities()).toEqual([false, false]);
    // A live stream has an endless duration but a range to seek in, so it can't restart. Positions
    // are limited to this range: -3 becomes 5, and 90 becomes 40.
    ranges = [[5, 40]];
    duration = Number.POSITIVE_INFINITY;
    expect(abilities()).toEqual([false, true]);
    controller!.seek!(-3);
    expect(media.currentTime).toBe(5);
    controller!.seek!(90);
    expect(media.currentTime).toBe(40);
    ranges = [[0, 60]];
    duration = 60;
    controller!.restart!();
    expect(controller!.position).toBe(0);

    // Of the three "ended" events, one before and two after "playing", just one may be reported.
    for (const type of ["ended", "playing", "ended", "ended"]) media.dispatchEvent(new Event(type));
    expect(ended).toHaveBeenCalledOnce();
    detach();
  });
});

it("loads a film again that has failed, and continues at the same position", async () => {
  const media = document.createElement("video");
  // Browsers let muted media start without a user's gesture.
  media.muted = true;
  const has = (event: string) => new Promise((resolve) => media.addEventListener(event, resolve, { once: true }));
  let controller: PlayerController | null = null;
  const detach = controlMediaElement(media, { onController: (given) => (controller = given) });
  media.src = filmAddress;
  // The position is set once the metadata is there, so it is a real position in the film.
  await has("loadedmetadata");
  media.currentTime = 0.5;
  // A lost connection can't be simulated here.
  const error = vi.spyOn(media, "error", "get").mockReturnValue({ code: 2 } as MediaError);
  const load = vi.spyOn(media, "load");
  await controller!.play();
  error.mockRestore();
  expect(load).toHaveBeenCalledOnce();
  // Loading again resets an element to its beginning, so the position must have been restored.
  // Playback may already have moved on from 0.5.
  expect(media.currentTime).toBeGreaterThanOrEqual(0.5);
  media.pause();
  detach();
});
