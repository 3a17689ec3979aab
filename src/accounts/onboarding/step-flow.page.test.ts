import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../../core/styles/base.css";
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { reloadPage } from "../../core/routing/reload-page.ts";
import type { EncryptionChoiceOptions } from "../../encryption/dialogs/choice-dialog.ts";
import { loadEncryptionChoice } from "../../encryption/dialogs/load-choice-dialog.ts";
import { answers, FIRST, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { privacyHooks } from "../../server/state/index.ts";
import { startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { loadPrivacyDialog } from "../../settings/index.ts";
import { needsOnboarding, onboardingPresetSettings } from "./presets.ts";
import { createOnboardingProgress } from "./progress.ts";
import { OnboardingStepFlow } from "./step-flow.ts";

vi.mock("../../core/routing/reload-page.ts", () => ({ reloadPage: vi.fn() }));
vi.mock("../../encryption/dialogs/load-choice-dialog.ts", () => ({ loadEncryptionChoice: vi.fn() }));

installPagePlugins();

/** The server's refusals, by procedure */
const refused = new Map<string, object>();
let isDoneElsewhere = false;

/** What was saved since the last call, with values */
function saved(): string[] {
  const lines = sent.map(({ fields }) => [fields["proc"], fields["key"], fields["value"]].filter(Boolean).join(" "));
  sent.length = 0;
  return lines.filter((line) => line !== "onboarding_status");
}

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const isShown = (id: string) => vi.waitFor(() => expect(find(`#${id}`)).not.toBe(null));
const notice = () => find("#hard_message")?.textContent;
async function choose(choice: string): Promise<void> {
  await isShown("onboardingSetup");
  const card = find(`[data-choice=${choice}]`)!;
  if (card.ariaPressed !== "true") card.click();
  find("#onboardingSetup .primary")!.click();
}

function begin(): { flow: OnboardingStepFlow; end: Promise<void> } {
  const answer = { hash: FIRST, onboarding_done: 0, layout: "user", settings: state.settings } as unknown as LoadAnswer;
  const flow = new OnboardingStepFlow(answer);
  return { flow, end: flow.runBeforeBookmarks().then(() => flow.runAfterBookmarks()) };
}

beforeEach(() => {
  startSyncTest();
  refused.clear();
  isDoneElsewhere = false;
  Object.assign(state, { hash: FIRST, unloading: false, featureFlags: {} });
  Object.assign(state.settings, { config: {}, themes: {} });
  privacyHooks.loadPrivacyDialog = loadPrivacyDialog;
  // Each request gets the answer for its procedure.
  answers.shift = () => () => {
    const proc = sent.at(-1)!.fields["proc"]!;
    const onboarded = isDoneElsewhere;
    return Response.json(refused.get(proc) ?? { success: "true", ...(proc === "onboarding_status" && { onboarded }) });
  };
});
afterEach(() => {
  leaveAccount();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

it.each([
  [true, 0, undefined],
  [true, "0", 0],
  [false, 0, 1],
  [false, 0, "true"],
  [false, 1, 0],
  [false, undefined, 0],
])(
  "guides through the first steps (%s) if the server says %s and the account %s",
  (expected, onboarding_done, onboarded) => {
    const answer = { onboarding_done, settings: { config: { onboarded } } } as unknown as LoadAnswer;
    expect(needsOnboarding(answer)).toBe(expected);
  },
);

it("has two presets, and first saves whether the server may read web pages", () => {
  expect(JSON.stringify(onboardingPresetSettings("standard"))).toBe(
    '{"proxy":1,"mediaEmbed":1,"javascriptBookmarksEnabled":0,"javascriptPublicCollectionBookmarksEnabled":0,"reminders":1}',
  );
  expect(Object.values(onboardingPresetSettings("privacy"))).toEqual([0, 0, 0, 0, 1]);
  expect(() => onboardingPresetSettings("toString" as "standard")).toThrow("Unknown onboarding preset.");
});

it("covers the page until the default settings are saved, one after the other", async () => {
  const { end } = begin();
  expect(find("#dovenix-onboarding-step-shell")).not.toBe(null);
  await isShown("onboardingSetup");
  // Without encryption, no option can promise that only the owner can read the bookmarks.
  expect(document.querySelectorAll("#onboardingSetup .choice-card")).toHaveLength(2);
  await userEvent.keyboard("{Enter}");
  await end;
  expect(saved()).toEqual([
    "proxy 1",
    "mediaEmbed 1",
    "javascriptBookmarksEnabled 0",
    "javascriptPublicCollectionBookmarksEnabled 0",
    "reminders 1",
    "onboarded 1",
  ]);
  expect([state.settings.config["onboarded"], document.body.className]).toEqual([1, ""]);
  expect([find("#dovenix-onboarding-step-shell"), find("#onboardingSetup")]).toEqual([null, null]);
});

it("stays at a step that can't be saved, and shows the error once", async () => {
  refused.set("mediaEmbed", { success: "false" });
  const { end } = begin();
  await choose("standard");
  await vi.waitFor(() => expect(notice()).toContain("Unable to save onboarding progress"));
  expect(saved()).toEqual(["proxy 1", "mediaEmbed 1"]);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([saved(), find("#onboardingSetup")?.isConnected]).toEqual([[], true]);
  refused.clear();
  find("#onboardingSetup .primary")!.click();
  await end;
  expect(saved().at(-1)).toBe("onboarded 1");
});

it("keeps changes in the privacy step when the user goes back", async () => {
  const { end } = begin();
  await choose("custom");
  await isShown("privacySettings");
  await userEvent.keyboard(" ");
  find("#privacySettings .back-btn")!.click();
  await choose("custom");
  await isShown("privacySettings");
  expect(find("#e2eeProxy [role=switch]")?.ariaChecked).toBe("false");
  find("#privacySettings .primary")!.click();
  await end;
  const lines = saved();
  expect(lines.filter((line) => line.startsWith("onboarding_progress"))).toEqual([
    "onboarding_progress onboarding_step privacy",
    "onboarding_progress onboarding_privacy_proxy 0",
    "onboarding_progress onboarding_step privacy",
  ]);
  expect(lines.slice(-6)).toContain("proxy 0");
});

it("reloads the page when the onboarding was completed in another window", async () => {
  const { end } = begin();
  await isShown("onboardingSetup");
  isDoneElsewhere = true;
  window.dispatchEvent(new Event("focus"));
  await end;
  expect(reloadPage).toHaveBeenCalledOnce();
  // The lists stay covered until then.
  expect([find("#onboardingSetup"), find("#dovenix-onboarding-step-shell")?.isConnected]).toEqual([null, true]);
});

it("encrypts only with the private preset, and forgets that when the user chooses the settings", async () => {
  const opened: EncryptionChoiceOptions[] = [];
  let close = () => {};
  const dialog = {
    encryptionActive: false,
    open: async (options: EncryptionChoiceOptions) => void opened.push(options),
    startEncryptionSetup: async () => {},
    waitForClose: () => new Promise<void>((resolve) => (close = resolve)),
    close: () => close(),
  };
  vi.mocked(loadEncryptionChoice).mockResolvedValue(dialog as never);
  state.featureFlags = { featureFlagE2ee: true };
  const { end } = begin();
  await choose("privacy");
  await vi.waitFor(() => expect(opened).toHaveLength(1));
  // Going back with a key and continuing doesn't ask for another key.
  state.key_check = "a check";
  close();
  await vi.waitFor(() => expect(opened).toHaveLength(2));
  state.key_check = "";
  await opened[1]!.onBack!();
  close();
  await choose("custom");
  await vi.waitFor(() => expect(opened).toHaveLength(3));
  expect(opened.map(({ presetOnly }) => presetOnly)).toEqual([true, false, false]);
  expect(await opened[2]!.onComplete!(true)).toBe(true);
  close();
  await isShown("privacySettings");
  // An encrypted account starts with the private choices.
  expect(find("#e2eeProxy [role=switch]")?.ariaChecked).toBe("false");
  leaveAccount();
  document.body.dispatchEvent(new Event("unload"));
  await end;
});

it("remembers what is only turned off because of the initial key", async () => {
  state.key_check = "a check";
  const { flow } = begin();
  await choose("custom");
  await isShown("privacySettings");
  find("#privacySettings .primary")!.click();
  await vi.waitFor(() => expect(state.settings.config["offForEncryption"]).toBe("proxy,mediaEmbed"));
  flow.stop();
});

it("keeps the key of an account that already has encrypted data", async () => {
  state.key_check = "a check";
  refused.set("endToEndSwitch", { success: "false", error: "No.", code: "password_needed" });
  const { flow } = begin();
  await choose("standard");
  await vi.waitFor(() => expect(notice()).toContain("You can decrypt them later"));
  expect([state.key_check, saved().at(-1), find("#onboardingSetup")?.isConnected]).toEqual([
    "a check",
    "endToEndSwitch 0",
    true,
  ]);
  flow.stop();
});

it("draws a segment for each step, whatever its attributes contain", () => {
  const progress = createOnboardingProgress({ currentStep: 7, totalSteps: 0 });
  document.body.append(progress);
  const parts = () => [...progress.shadowRoot!.querySelectorAll(".segment")].map(({ className }) => className);
  expect([parts(), progress.shadowRoot!.textContent]).toEqual([
    ["segment current"],
    expect.stringContaining("0 to go"),
  ]);
  progress.setAttribute("total-steps", "3");
  progress.setAttribute("current-step", "2");
  expect(parts()).toEqual(["segment complete", "segment current", "segment"]);
});
