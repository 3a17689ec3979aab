import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { sendSettings } from "../../server/state/index.ts";
import { answerNext, event, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { followWidgetConsent, mediaRowEntries, mediaRowHooks, setMediaEmbedsEnabled } from "../embeds/index.ts";
import type { MediaRowOptions, MediaSessionOptions, RowSession } from "../types/index.ts";
import { mountMediaRow } from "./media-row.ts";

installPagePlugins();

const FILM = `${location.origin}/harbour.mp4`;
const source = { stack_id: 11, value: FILM };

let visit: AbortController;
let details: HTMLElement;

const consent = (epoch: string, choice?: "allow" | "deny") =>
  JSON.stringify({ epoch, choices: choice ? { directVideo: choice } : {}, allowFuture: false });
const show = (options: MediaRowOptions = {}) => mountMediaRow(details, FILM, options);
const shown = () => {
  const row = details.querySelector<HTMLElement>(".linkDetailsEmbed");
  if (!row) return "nothing";
  if (row.style.display === "none") return "hidden";
  return row.querySelector("video") ? "player" : (row.querySelector("h4")?.textContent ?? "empty");
};
const press = (name: string) =>
  [...document.querySelectorAll("button")].find(({ textContent }) => textContent === name)!.click();
/** Another window has changed the choice. */
const hear = (...settings: [key: string, value: unknown][]) =>
  state.proc.sync.generalUpdate!({
    updateSync: settings.map(([key, value], index) => event(state.sync + 1 + index, { table: "settings", key, value })),
  });

beforeEach(() => {
  startSyncTest();
  visit = new AbortController();
  followWidgetConsent(visit.signal);
  details = document.body.appendChild(document.createElement("div"));
});

afterEach(() => {
  visit.abort();
  delete mediaRowHooks.sessions;
  leaveAccount();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

it("loads nothing before the user agrees, and plays in all rows afterwards", async () => {
  show({ source });
  show({ source: { ...source, stack_id: 12 } });
  await expect.poll(shown).toBe("Show this video here?");
  press("Leave disabled");
  press("Cancel");
  expect(document.activeElement?.textContent).toBe("Leave disabled");

  const answer = { epoch: "0", choices: { directVideo: "allow" }, enabled: true };
  answerNext({ success: "true", mediaEmbedConsent: answer, widget_viewer: state.hash } as object);
  press("Enable this widget");
  await expect.poll(() => details.querySelectorAll("video").length).toBe(2);
  expect(sent.map(({ fields }) => fields)).toMatchObject([
    { proc: "mediaEmbedConsent", action: "allow", provider: "directVideo", epoch: "0" },
  ]);
});

it("loads a player again while the user's choice can't be saved", async () => {
  show({ source });
  await expect.poll(shown).toBe("Show this video here?");
  answerNext({ success: "false" });
  press("Enable this widget");
  await vi.waitFor(() => press("Try again"));
  await expect.poll(shown).toBe("player");
});

it("follows decisions made in other windows", async () => {
  state.settings.config["mediaEmbedConsent"] = consent("4", "allow");
  show({ source });
  await expect.poll(shown).toBe("player");
  const video = details.querySelector("video");
  await hear(["mediaEmbedConsent", JSON.stringify({ ...JSON.parse(consent("4", "allow")), allowFuture: true })]);
  expect(details.querySelector("video")).toBe(video);
  await hear(["mediaEmbedConsent", consent("5")]);
  expect(shown()).toBe("Show this video here?");
  await hear(["mediaEmbedConsent", consent("5", "deny")]);
  expect(shown()).toBe("hidden");
  await hear(["mediaEmbedConsent", consent("6")], ["mediaEmbed", 0]);
  expect([shown(), show({ source })]).toEqual(["nothing", null]);
});

it("disappears immediately when players are turned off, and returns only after the server has confirmed", async () => {
  state.settings.config["mediaEmbedConsent"] = consent("4", "allow");
  show({ source });
  await expect.poll(shown).toBe("player");
  answerNext({ success: "true" });
  const off = setMediaEmbedsEnabled(0);
  expect(shown()).toBe("nothing");
  await off;
  answerNext({ success: "true" });
  const on = setMediaEmbedsEnabled(1);
  expect(show({ source })).toBeNull();
  await on;
  show({ source });
  await expect.poll(shown).toBe("player");

  answerNext({ success: "false", error: "No" });
  await expect(setMediaEmbedsEnabled(0)).rejects.toThrow("not confirmed");
  await sendSettings();
  expect(show({ source })).not.toBeNull();
});

it("shows a video's thumbnail first, and loads its player at the first click", async () => {
  state.settings.config["mediaEmbedConsent"] = JSON.stringify({ epoch: "1", choices: { youtube: "allow" } });
  mountMediaRow(details, "https://youtu.be/aaaaaaaaaaa");
  await expect.poll(() => details.querySelector(".embed-thumbnail")).not.toBeNull();
  expect(details.querySelector("iframe")).toBeNull();
  details.querySelector<HTMLElement>("button[aria-label='Play']")!.click();
  await expect.poll(() => details.querySelector("iframe")?.src).toContain("autoplay=1");
  expect(details.querySelector(".embed-thumbnail")).toBeNull();
});

it("passes its player on to a session, and takes its place back when another one plays", async () => {
  state.settings.config["mediaEmbedConsent"] = consent("1", "allow");
  const made: { options: MediaSessionOptions; end(kept: boolean): void; start: (() => void) | null }[] = [];
  const startQueueItem = vi.fn(() => details);
  mediaRowHooks.sessions = {
    createMediaSession(_match, options, _isCurrent, _consent, end) {
      const host = document.body.appendChild(document.createElement("div"));
      const record = { options, end, start: null as (() => void) | null };
      made.push(record);
      const nothing = () => {};
      return {
        host,
        disposed: false,
        retaining: false,
        attached: true,
        attach: (row) => row.append(host),
        setStartPlayback: (start) => {
          record.start = start;
        },
        dispose: () => host.remove(),
        ...{ prepare: nothing, onDetailsChange: nothing, setController: nothing, onWidgetState: nothing },
        ...{
          onState: nothing,
          onEnded: nothing,
          endInRow: nothing,
          error: nothing,
          systemAction: nothing,
          toggleFullscreen: nothing,
        },
      } satisfies RowSession;
    },
    findRunningSession: () => null,
    hasLiveSession: () => false,
    playbackRootFor: () => "1",
    startQueueItem,
  };
  show({ source, root: "0", deferred: true });
  await expect.poll(() => made.length).toBe(1);
  expect(shown()).toBe("empty");
  made[0]!.start!();
  await expect.poll(shown).toBe("player");
  expect([...mediaRowEntries].map(({ root, source }) => [root, source.stack_id])).toEqual([["1", 11]]);

  const { loadTrack } = made[0]!.options;
  const next = { stack_id: 12, value: FILM };
  expect(await loadTrack(next, { root: "2" })).toBe(false);
  expect(await loadTrack(next, { root: "0", autoplay: true })).toBe(true);
  expect(startQueueItem).toHaveBeenCalledWith(next, { root: "0", autoplay: true }, "1", expect.anything());

  made[0]!.end(true);
  await expect.poll(() => made.length).toBe(2);
  expect(made[1]!.options).toMatchObject({ autoplay: false, deferred: false });
  await expect.poll(shown).toBe("player");
  made[1]!.end(false);
  expect([shown(), mediaRowEntries.size]).toEqual(["nothing", 0]);
});
