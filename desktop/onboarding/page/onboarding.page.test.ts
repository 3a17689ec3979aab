/*
 * Runs the real page, markup and styles in a browser, with a mocked bridge in place of the main
 * process. `stored` plays the settings on disk: `open` resets it, `getSettings` reads it and
 * `registerHotkey` changes it. The tests open the page, walk to a step and act by mouse or
 * keyboard, then compare what the page shows with the calls that the bridge received.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { DesktopCoreBridge } from "../../../shared/desktop/bridge.ts";
import type { DesktopSettings, SettingsAnswer } from "../../../shared/desktop/records.ts";
import { DEFAULT_SETTINGS } from "../../../shared/desktop/settings-rules.ts";
import markup from "./onboarding.html?raw";
import "./onboarding.css";
import { OnboardingPage } from "./onboarding-page.ts";

const part = <Kind extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as Kind;
const textOf = (id: string) => part(id).textContent;
const press = (...keys: string[]) => userEvent.keyboard(keys.join(""));

let stored: DesktopSettings;
const saved = (): SettingsAnswer => ({
  settings: stored,
  hotkeyStatus: { success: true, accelerator: stored.hotkey, message: "" },
});
/**
 * `satisfies` checks the members against the real bridge but keeps their mock types, which the
 * tests need for `mock.calls` and one-time answers.
 */
const bridge = {
  getSettings: vi.fn(async () => stored),
  suspendHotkeyRegistration: vi.fn(async () => saved().hotkeyStatus),
  registerHotkey: vi.fn(async (hotkey: string) => {
    // Only the shortcut changes here, so the answer still carries the old value of the other
    // settings, even if the page has newer choices.
    stored = { ...stored, hotkey };
    return saved();
  }),
  completeOnboarding: vi.fn(async (_choices: Partial<DesktopSettings>) => saved()),
  closeOnboarding: vi.fn(async () => true as const),
} satisfies Partial<DesktopCoreBridge>;

/** Opens the page as in the window. */
async function open(settings: Partial<DesktopSettings> = {}, desktop: unknown = bridge): Promise<void> {
  stored = { ...DEFAULT_SETTINGS, language: "en", ...settings };
  vi.stubGlobal("dovenixDesktop", desktop);
  // The markup must be in place before the page object is created, because its fields look up
  // their elements at once.
  document.body.innerHTML = new DOMParser().parseFromString(markup, "text/html").querySelector("main")!.outerHTML;
  await new OnboardingPage().init();
}

/** Goes to a step, starting at 0. */
async function goTo(step: number): Promise<void> {
  // Goes forward only. In the last step the button finishes the onboarding instead, so the loop
  // would never end for a step that has already been passed.
  while (!document.querySelectorAll(".onboarding-step")[step]!.classList.contains("active")) {
    await userEvent.click(part("nextButton"));
  }
}

beforeEach(() => {
  // Forgets the recorded calls but keeps the implementations, so counts start at zero in each
  // test.
  for (const member of Object.values(bridge)) member.mockClear();
});

it("uses the stored language, and passes on another choice with its time", async () => {
  await open({ language: "de", languageModified: 5 });
  expect([document.title, document.documentElement.lang]).toEqual(["Willkommen bei Dovenix", "de"]);
  expect(part("closeButton").ariaLabel).toBe("Einführung schließen");
  const before = Date.now();
  part("languageSelect").focus();
  // Deutsch is second in the list, yet one ArrowDown is expected to reach it, as it is the active
  // language. The next one moves on to Français.
  await press("{Enter}{ArrowDown}");
  expect(document.activeElement?.textContent).toBe("Deutsch");
  await press("{ArrowDown}{Enter}");
  expect(document.activeElement).toBe(part("languageSelect"));
  expect([textOf("languageSelectLabel"), textOf("nextButton")]).toEqual(["Français", "Suivant"]);

  await press("{Enter}{ArrowUp}{Escape}");
  expect(document.activeElement).toBe(part("languageSelect"));
  expect(part("languageOptions").checkVisibility()).toBe(false);
  // The second click of the pair has a `detail` of 2 and is ignored, so the page is at step 1 and
  // not at step 2.
  await userEvent.dblClick(part("nextButton"));
  expect(document.querySelector(".onboarding-step.active")).toBe(document.querySelectorAll(".onboarding-step")[1]);
  await goTo(3);
  await userEvent.click(part("nextButton"));
  const [choices] = bridge.completeOnboarding.mock.lastCall!;
  expect(choices).toEqual({
    hotkey: "CommandOrControl+Shift+Space",
    autoDownloadUpdates: false,
    autoInstallUpdates: false,
    language: "fr",
    languageModified: expect.any(Number),
  });
  // The stored time was 5, so this fails if the page passes that on instead of the time of the new
  // choice.
  expect(choices.languageModified).toBeGreaterThanOrEqual(before);
});

it("keeps the keyboard focus when going through the steps", async () => {
  await open();
  part("nextButton").focus();
  await press("{Enter}");
  // Going back to the first step disables the button that has just been pressed, which would lose
  // the focus if the page didn't move it.
  await press("{Shift>}{Tab}{/Shift}{Enter}");
  expect(part<HTMLButtonElement>("backButton").disabled).toBe(true);
  expect(document.activeElement).toBe(part("nextButton"));
});

describe("recording a shortcut", () => {
  const record = async () => {
    // Showing the step has already registered the current shortcut. Without this, that call would
    // be counted with those of the recording.
    bridge.registerHotkey.mockClear();
    await userEvent.click(part("hotkeyButton"));
    // Recording starts only after the bridge has suspended the shortcut, so keys pressed earlier
    // could be missed.
    await vi.waitFor(() => expect(part("hotkeyButton").className).toBe("recording"));
  };

  it("waits for a modifier together with a key, and stores them immediately", async () => {
    await open({ autoDownloadUpdates: false });
    await goTo(3);
    await userEvent.click(part("autoUpdateToggle"));
    await userEvent.click(part("backButton"));
    await record();
    expect(bridge.suspendHotkeyRegistration).toHaveBeenCalledOnce();
    // A modifier alone is no mistake yet, as a key may follow; the "k" without a modifier below is
    // one.
    await press("{Shift}");
    expect(part("hotkeyStatus").className).toBe("status");
    await press("k");
    expect(part("hotkeyStatus").className).toBe("status error");
    await press("{Control>}{Shift>}k{/Shift}{/Control}");
    await vi.waitFor(() => expect(textOf("hotkeyStatus")).toBe("Shortcut saved."));
    expect(bridge.registerHotkey.mock.calls).toEqual([["Control+Shift+K"]]);
    expect([textOf("hotkeyLabel"), textOf("hotkeyValue")]).toEqual(["Current shortcut", "Ctrl + Shift + K"]);
    // The stored settings in the answer don't contain this choice yet.
    expect(part<HTMLInputElement>("autoUpdateToggle").checked).toBe(true);
  });

  it.each([
    ["Escape", () => press("{Escape}")],
    ["a click elsewhere", () => userEvent.click(document.querySelector(".onboarding-step.active h1")!)],
    ["another step", () => userEvent.click(part("nextButton"))],
    // As a global shortcut, these keys would no longer work in any program.
    ["Tab", () => press("{Tab}")],
    ["Shift+Tab", () => press("{Shift>}{Tab}{/Shift}")],
  ])("keeps the old shortcut after %s", async (_name, leave) => {
    await open({ hotkey: "Alt+Space" });
    await goTo(2);
    await record();
    await leave();
    // The shortcut was suspended for the recording, so leaving must register the old one again,
    // exactly once.
    await vi.waitFor(() => expect(bridge.registerHotkey.mock.calls).toEqual([["Alt+Space"]]));
    expect([textOf("hotkeyValue"), textOf("hotkeyStatus")]).toEqual(["Alt + Space", ""]);
    // The recording is over, so this valid combination must not be registered.
    await press("{Control>}j{/Control}");
    expect(bridge.registerHotkey).toHaveBeenCalledOnce();
  });

  const refused = () => ({
    settings: stored,
    hotkeyStatus: { success: false, accelerator: "Alt+J", message: "Taken." },
  });

  it("immediately reports that another program uses the suggested shortcut", async () => {
    await open();
    // Must be set before the step is shown, because showing it registers the shortcut without any
    // key press.
    bridge.registerHotkey.mockResolvedValueOnce(refused());
    await goTo(2);
    await vi.waitFor(() => expect(textOf("hotkeyStatus")).toBe("Taken."));
    expect(part("hotkeyStatus").className).toBe("status error");
  });

  it("reports why the system refused the shortcut, and errors", async () => {
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    await open();
    await goTo(2);
    await record();
    // Set only now, since the registration on showing the step would have used up the one-time
    // answer.
    bridge.registerHotkey.mockResolvedValueOnce(refused());
    await press("{Alt>}j{/Alt}");
    await vi.waitFor(() => expect(textOf("hotkeyStatus")).toBe("Taken."));
    expect(textOf("hotkeyValue")).toBe("Alt + J");
    bridge.suspendHotkeyRegistration.mockRejectedValueOnce(new Error("Error invoking remote method"));
    await userEvent.click(part("hotkeyButton"));
    await vi.waitFor(() => expect(textOf("hotkeyStatus")).toBe("Shortcut recording could not start."));
    // The raw error goes to the log only; the user reads a text of the page.
    expect(log.mock.calls.flat().join()).toContain("Error invoking remote method");
    log.mockRestore();
  });
});

it("reports in the last step that the choices could not be stored, and tries again", async () => {
  await open();
  await goTo(3);
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  bridge.completeOnboarding.mockRejectedValueOnce(new Error("EACCES: permission denied"));
  await userEvent.click(part("nextButton"));
  await vi.waitFor(() => expect(textOf("finishStatus")).toBe("Dovenix could not save onboarding settings."));
  expect(part("finishStatus").checkVisibility()).toBe(true);
  log.mockRestore();
  // The rejection applied to one call only. This click gets through because the page drops its
  // `isFinishing` mark after a failure too.
  await userEvent.click(part("nextButton"));
  expect(bridge.completeOnboarding).toHaveBeenCalledTimes(2);
});

it("works without the main process, and if the settings can't be read", async () => {
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  // Without settings the page keeps its active language, which is still the English of the test
  // before.
  await open({}, { getSettings: () => Promise.reject(new Error("Gone")) });
  expect(textOf("nextButton")).toBe("Next");
  await open({}, undefined);
  await userEvent.click(part("closeButton"));
  await goTo(2);
  await userEvent.click(part("hotkeyButton"));
  await press("{Alt>}j{/Alt}");
  expect(textOf("hotkeyValue")).toBe("Alt + J");
  await goTo(3);
  await userEvent.click(part("nextButton"));
});
