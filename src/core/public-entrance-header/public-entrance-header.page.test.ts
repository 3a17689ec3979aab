/*
 * Operates the public header as a user would: its home link, its language menu and the keys it
 * shares with a dialog. Navigation and reloading are mocked, because either could take the page
 * away from the running test. Each test begins with a new header, whereas the element is defined
 * once for all of them.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { installFocus } from "../focus/focus.ts";
import { InterstitialDialog } from "../interstitial-dialog/interstitial-dialog.ts";
import { reloadPage } from "../routing/reload-page.ts";
import { forward } from "../routing/router.ts";
import { setLanguage } from "../texts/translations.ts";
import { prependOnboardingHeader } from "./onboarding-header.ts";
import { definePublicEntranceHeader } from "./public-entrance-header.ts";

installFocus();
definePublicEntranceHeader();

// The router's other exports stay real, since more than `forward` may be needed by the imported
// modules.
vi.mock(import("../routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../routing/reload-page.ts"), () => ({ reloadPage: vi.fn() }));

/**
 * Finds the first header in the document anew on each call, so tests can replace it.
 */
const part = (selector: string) =>
  document.querySelector("dovenix-public-entrance-header")!.shadowRoot!.querySelector<HTMLElement>(selector)!;
/**
 * The state announced to assistive technology and the visible one must agree for the menu to count
 * as open.
 */
const isMenuOpen = () => part("button").ariaExpanded === "true" && part("#language-options").checkVisibility();

beforeEach(() => {
  vi.clearAllMocks();
  document.body.innerHTML = `<dovenix-public-entrance-header></dovenix-public-entrance-header><p>page</p>`;
});
// The language is shared by all tests, and one of them switches to German.
afterEach(() => setLanguage({ language: "en", modified: 1 }));

it("links to the start page, or to the accounts within the page", () => {
  const isLeftToBrowser = (options: MouseEventInit = {}) => {
    // Without `composed`, the click would end at the shadow root and never reach the window.
    const click = new MouseEvent("click", { bubbles: true, composed: true, cancelable: true, ...options });
    let isLeft = false;
    // Runs last, at the window: it notes whether the header has handled the click, then keeps the
    // browser from following the link.
    const end = (event: Event) => {
      isLeft = !event.defaultPrevented;
      event.preventDefault();
    };
    window.addEventListener("click", end, { once: true });
    part("a").dispatchEvent(click);
    return isLeft;
  };
  expect([part("a").getAttribute("href"), isLeftToBrowser()]).toEqual(["/", true]);
  document.body.replaceChildren();
  prependOnboardingHeader(document.body);
  expect([part("a").getAttribute("href"), isLeftToBrowser({ altKey: true }), isLeftToBrowser()]).toEqual([
    "/accounts",
    true,
    false,
  ]);
  // Exactly one call: the click with Alt was left to the browser.
  expect(forward).toHaveBeenCalledExactlyOnceWith("/accounts");
  document.body.replaceChildren();
  prependOnboardingHeader(document.body, { preview: true });
  expect(isLeftToBrowser()).toBe(true);
});

it("closes its menu after a click elsewhere, and with Escape, which focuses the button again", async () => {
  await userEvent.click(part("button"));
  expect(isMenuOpen()).toBe(true);
  document.querySelector("p")!.click();
  expect(isMenuOpen()).toBe(false);
  await userEvent.click(part("button"));
  // Tab moves the focus off the button first, so that its return can be seen.
  await userEvent.keyboard("{Tab}{Escape}");
  expect(isMenuOpen()).toBe(false);
  expect(part("button").matches(":focus")).toBe(true);
});

it("handles Escape before the dialog that contains it", async () => {
  // The header from `beforeEach` has to go, or `part` would find it instead of the one in the
  // dialog.
  document.body.replaceChildren();
  const dialog = await InterstitialDialog.open({ publicHeader: true });
  await userEvent.click(part("button"));
  await userEvent.keyboard("{Escape}");
  expect([isMenuOpen(), dialog.closed]).toEqual([false, false]);
  await userEvent.keyboard("{Escape}");
  expect(dialog.closed).toBe(true);
});

it("switches to the chosen language, or reloads the page in it", async () => {
  const header = document.querySelector("dovenix-public-entrance-header")!;
  // Listens before the click, so the event can't be missed.
  const changed = new Promise((resolve) => header.addEventListener("change", resolve));
  part("[data-lang=de]").click();
  await changed;
  expect([part("button").title, part(".active").title, part(".active .value").textContent]).toEqual([
    "Sprache",
    "Deutsch",
    "De",
  ]);
  expect(reloadPage).not.toHaveBeenCalled();
  header.toggleAttribute("reload-on-change", true);
  part("[data-lang=en]").click();
  // The reload doesn't have to happen within the click, so the test waits for it.
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledOnce());
});
