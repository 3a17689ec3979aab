/** The bridge of the small player that has nothing to play yet. It has no access to accounts or settings. */
import type { EmptyPlayerBridge } from "../../shared/desktop/index.ts";
import { followMenuSpace } from "./media-members.ts";
import { listen, notice, request, tell } from "./messages.ts";

/** Receives the messages of the main process for the page, which only gets these four members. */
export function createEmptyPlayerBridge(): EmptyPlayerBridge {
  let pairing: unknown = null;
  let state: unknown = null;
  let callback: ((state: unknown) => void) | undefined;
  followMenuSpace();
  listen("onMediaHover", (hovered) => document.body.classList.toggle("media-desktop-hover", hovered === true));
  listen("emptyQueueState", (id, next) => {
    pairing = id;
    state = next;
    callback?.(state);
  });
  return {
    onQueueState(given) {
      callback = given;
      callback(state);
    },
    act: (action, list) => tell("actEmptyPlayer", pairing, action, list),
    dragMediaWindow: notice("dragMediaWindow"),
    setMediaMenuHeight: request("setMediaMenuHeight"),
  };
}
