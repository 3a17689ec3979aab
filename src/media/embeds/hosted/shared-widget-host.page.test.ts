import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { DovenixDesktop, SharedWidgetStatus } from "../../../../shared/desktop/index.ts";
import type { PlayerController } from "../../types/index.ts";
import { createSharedWidgetHost } from "./shared-widget-host.ts";

const IDENTITY = { scope: "[]", stackId: "7", provider: "youtube", id: "harbour" };

const bridge = {
  createSharedWidget: vi.fn(async () => ({ token: 3, remote: false, reused: false })),
  placeSharedWidget: vi.fn(),
  sendSharedWidgetInput: vi.fn(),
  sharedWidgetScrollable: vi.fn(async () => ({ up: false, down: true, left: false, right: false })),
  releaseSharedWidget: vi.fn(),
  controlSharedWidget: vi.fn(),
  onSharedWidgetState(callback: typeof tell) {
    tell = callback;
    return () => {
      tell = () => {};
    };
  },
};
let tell: (token: number, report: SharedWidgetStatus) => void;

beforeEach(() => {
  window.dovenixDesktop = bridge as unknown as DovenixDesktop;
});

afterEach(() => {
  window.dovenixDesktop = undefined;
  document.body.replaceChildren();
  vi.clearAllMocks();
});

it("controls a hidden player and receives its events until it is released", async () => {
  const controllers: (PlayerController | null)[] = [];
  const on = { onReady: vi.fn(), onState: vi.fn(), onEnded: vi.fn(), systemTransport: vi.fn() };
  const options = { ...on, onController: (given: PlayerController | null) => void controllers.push(given) };
  const handle = (await createSharedWidgetHost(IDENTITY, options))!;
  expect(bridge.createSharedWidget).toHaveBeenCalledWith(IDENTITY, false);
  const failed = vi.fn();
  handle.element.addEventListener("error", failed);

  tell(4, { ready: true });
  expect(on.onReady).not.toHaveBeenCalled();
  tell(3, { capabilities: ["play", "pause"] });
  tell(3, { capabilities: ["play", "pause", "seek"] });
  tell(3, { position: 12, playing: true });
  const [player] = controllers;
  expect(player?.position).toBe(12);
  player?.seek?.(20);
  expect(player?.restart).toBeUndefined();
  expect(bridge.controlSharedWidget.mock.calls).toEqual([[3, "seek", 20]]);
  tell(3, { capabilities: [] });
  expect(controllers).toEqual([player, null]);

  tell(3, { position: 13 });
  tell(3, { playing: false, ended: true });
  tell(3, { systemAction: "next" });
  expect(on.onState.mock.calls).toEqual([[{ playing: true }], [{ playing: false }]]);
  expect(on.onEnded).toHaveBeenCalledOnce();
  expect(on.systemTransport).toHaveBeenCalledWith("next");
  // The caller that is waiting for the player already knows about this failure.
  tell(3, { failed: true, failureReason: "provider-timeout" });
  expect(failed).not.toHaveBeenCalled();
  tell(3, { failed: true, failureReason: "provider-error" });
  expect(failed).toHaveBeenCalledOnce();

  handle.destroy?.();
  handle.destroy?.();
  expect(bridge.releaseSharedWidget.mock.calls).toEqual([[3]]);
});

it("releases a player that is no longer needed when it has loaded", async () => {
  expect(await createSharedWidgetHost(IDENTITY, { isCurrent: () => false })).toBeNull();
  expect(bridge.releaseSharedWidget).toHaveBeenCalledWith(3);
});

it("forwards clicks, keys and wheel events to the player, and leaves the others to the page", async () => {
  const { element, mount } = (await createSharedWidgetHost(IDENTITY, {}))!;
  element.style.cssText = "width: 320px; height: 180px";
  document.body.append(element);
  mount!();
  const geometry = { visible: true, wanted: true, width: 320, height: 180 };
  await vi.waitFor(() => expect(bridge.placeSharedWidget).toHaveBeenLastCalledWith(3, geometry));

  const heard = vi.fn();
  for (const name of ["keydown", "wheel", "click"]) document.body.addEventListener(name, heard, { once: true });
  const act = (event: Event) => element.dispatchEvent(event);
  const options = { bubbles: true, cancelable: true };
  const sent = () => bridge.sendSharedWidgetInput.mock.calls.map(([, { type }]) => type);
  act(new MouseEvent("mousemove", options));
  await vi.waitFor(() => expect(bridge.sharedWidgetScrollable).toHaveBeenCalled());
  act(new MouseEvent("click", options));
  act(new KeyboardEvent("keydown", { ...options, key: "k" }));
  act(new WheelEvent("wheel", { ...options, deltaY: 10 }));
  expect(heard).not.toHaveBeenCalled();
  expect(sent()).toEqual(["mouseMove", "keyDown", "mouseWheel"]);
  // There is nothing above to scroll to, and Tab moves the focus out of the player.
  act(new WheelEvent("wheel", { ...options, deltaY: -10 }));
  act(new KeyboardEvent("keydown", { ...options, key: "Tab" }));
  expect(heard).toHaveBeenCalledTimes(2);
  expect(sent()).toHaveLength(3);
});
