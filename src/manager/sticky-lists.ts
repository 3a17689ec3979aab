/**
 * The button in the header that makes lists sticky: they stay in view while the page scrolls. The panel strip positions
 * them.
 */
import { stickyStacks } from "../lists/index.ts";
import { account, saveSetting } from "../server/state/index.ts";

/** Applies the setting to the page. */
export function applyStickyStacks(): void {
  const isOn = stickyStacks.enabled(account);
  document.body.classList.toggle("sticky", isOn);
  const button = document.querySelector<HTMLElement>("#stickyStacksCall");
  button?.classList.toggle("toggled", isOn);
  button?.setAttribute("aria-pressed", String(isOn));
  const strip = document.querySelector("dovenix-panel-strip")!;
  strip.places.settle();
  // Updates everything that is attached to the lists, such as the lines between them.
  strip.dispatchEvent(new Event("scroll"));
}

/** Toggles sticky lists and saves the choice: for an account on the server, for a public collection on this device. */
export function toggleStickyStacks(): void {
  const value = stickyStacks.enabled(account) ? 0 : 1;
  if (account.layout === "public") {
    stickyStacks.setPublic(value);
    applyStickyStacks();
    return;
  }
  void saveSetting("sticky_toggle", value);
}
