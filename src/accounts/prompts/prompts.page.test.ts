/*
 * Checks the feedback prompt, the extension recommendation and the new features dialog in a
 * browser page, from clicks and key presses to the requests they cause. A test opens a prompt,
 * waits until its element is in the document, acts on it and compares the requests gathered in
 * `sent`. The fixtures provide the account's state and let a test decide how a coming request is
 * answered. Reading the requests also empties the list, so the order of these reads divides a test
 * into phases.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../../core/styles/base.css";
import type { LoadAnswer, NewFeature } from "../../../shared/protocol/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { answerNext, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { prompts, recommendExtension } from "./index.ts";

/**
 * Vitest moves the mock below above the imports. That works because its factory reads this object
 * only when an address is asked for, so a test can also add a place later. A place without an
 * entry gives undefined, which stands for a missing site.
 */
const links: Record<string, string> = {};
vi.mock("../../core/addresses/outside-links.ts", () => ({ outsideLink: (place: string) => links[place] }));

installPagePlugins();

const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector);
const click = (selector: string) => find(selector)!.click();
/**
 * Waits for presence in the document, not for visibility. A test that needs a visible element has
 * to say so in the selector, as with `:not([hidden])`.
 */
const isShown = (selector: string) => vi.waitFor(() => expect(find(selector)).not.toBe(null));
/** What was sent since the last call, without the fields that all requests have */
function saved(): object[] {
  // `splice(0)` takes everything out of `sent`, so the next call returns only newer requests, and
  // waiting for a length starts from zero again.
  return sent.splice(0).map(({ fields: { account_request: _, request_id: _id, sync: _sync, ...fields } }) => fields);
}

beforeEach(() => {
  startSyncTest();
  // Emptied in place, because the mock holds on to this very object.
  for (const place in links) delete links[place];
});
afterEach(() => {
  leaveAccount();
  document.body.dispatchEvent(new Event("unload"));
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

/**
 * An async function that returns a promise settles with it, so awaiting this call waits until the
 * prompt is closed. Tests that act on the open prompt therefore keep the promise and wait for the
 * element themselves.
 */
async function askForFeedback(onboard: Record<string, unknown> = {}) {
  state.settings.onboard = onboard;
  const closed = prompts.askForFeedback({ settings: state.settings } as LoadAnswer);
  await isShown(".feedback-collector");
  return closed;
}

it("postpones feedback with Escape, the cross and its button", async () => {
  for (const leave of [
    () => userEvent.keyboard("{Escape}"),
    () => click(".promptWindowClose"),
    () => click(".feedback-rating .not-now"),
  ]) {
    // The step comes back as the dismissal count: 2 here gives "2" below, and a missing step gives
    // "0" in the review test.
    const closed = askForFeedback({ step: 2, time: 1 });
    await isShown(".feedback-collector");
    await leave();
    await closed;
    await vi.waitFor(() => expect(sent).toHaveLength(1));
    expect(saved()).toEqual([{ proc: "send_feedback_not_now", dismissal_count: "2" }]);
  }
});

it("keeps a rating that can't be sent, so that the user can try again", async () => {
  const closed = askForFeedback({ step: 5, time: 1 });
  await isShown(".feedback-collector");
  // No star is chosen yet, so this press must not send a rating. The expectation below finds
  // nothing but the restart.
  click(".feedback-rating .primary");
  // After the last prompt, the interval starts again now.
  expect(saved()).toEqual([{ proc: "send_feedback_restart" }]);
  click(".feedback-star:nth-child(4)");
  find<HTMLTextAreaElement>("textarea.reason")!.value = "Colours";
  answerNext({ success: "false" });
  click(".feedback-rating .primary");
  await vi.waitFor(() => expect(find("#hard_message")?.textContent).toContain("could not be sent"));
  // The button must not stay busy after the failure, or the second attempt could not be made.
  expect(find(".feedback-rating .primary")!.ariaBusy).toBe(null);
  // Drops the failed attempt, so that the last expectation sees the second one alone. Its stars
  // and reason were not entered again, which proves that the form kept them.
  saved();
  click(".feedback-rating .primary");
  await closed;
  expect(saved()).toEqual([{ proc: "send_feedback", stars: "4", reason: "Colours" }]);
});

it("asks for a review after five stars, if there is a site for it", async () => {
  const rate = async () => {
    const closed = askForFeedback();
    await isShown(".feedback-collector");
    click(".feedback-star:nth-child(5)");
    expect(find(".feedback-reason")!.hidden).toBe(true);
    click(".feedback-rating .primary");
    return closed;
  };
  // Without a review address, the prompt closes right after the rating, so this await ends without
  // a further step.
  await rate();
  links["REVIEW_G2"] = "https://reviews.example/";
  const closed = rate();
  await isShown(".feedback-review:not([hidden])");
  expect(find<HTMLAnchorElement>(".review-link")!.href).toBe(links["REVIEW_G2"]);
  // Drops the requests of both rounds, leaving only what Escape causes.
  saved();
  await userEvent.keyboard("{Escape}");
  await closed;
  // The server is told that there was an answer.
  expect(saved()).toEqual([{ proc: "send_feedback_not_now", dismissal_count: "0", engaged: "g2" }]);
});

it.each<[string, unknown, boolean, string[]]>([
  ["counts as declined if the user just continues", undefined, false, ["decline"]],
  ["counts as accepted when the user visits the shop", undefined, true, ["accept"]],
  ["isn't shown again after it was accepted", "accept", false, []],
])("%s", async (_name, initialAnswer, visitsShop, expected) => {
  links["EDGE"] = "https://shop.example/edge";
  const closed = recommendExtension({ browser: "EDGE", initialAnswer });
  await isShown("#extension-recommender");
  const shop = find<HTMLAnchorElement>("#extension-recommender a.primary")!;
  expect([shop.href, find(".view-read-more p:last-child")!.hidden]).toEqual([links["EDGE"], true]);
  // Keeps the click from leading the test page away, while the prompt's own listeners still
  // receive it.
  shop.addEventListener("click", (event) => event.preventDefault());
  if (visitsShop) shop.click();
  click("#extension-recommender .not-now");
  expect(await closed).toEqual({ action: "forward" });
  await vi.waitFor(() => expect(sent).toHaveLength(expected.length));
  expect(saved()).toEqual(expected.map((answer) => ({ proc: "extension_recommendation", answer })));
});

it("sends nothing if the user closes the extension's dialog", async () => {
  const closed = recommendExtension({ isDialog: true });
  await isShown("#extension-recommender");
  expect(find("#extension-recommender a.primary")!.hidden).toBe(true);
  await userEvent.keyboard("{Escape}");
  // The elements are evaluated in order, so the requests are read only after the dialog has
  // closed.
  expect([await closed, saved()]).toEqual([{ action: "back" }, []]);
});

it("shows new features one after the other, and marks them as unseen if that can't be saved", async () => {
  // The title doubles as the creation time, which is why the seen marker below reads "Two": it is
  // taken from the last feature and saved as soon as the dialog is open.
  const feature = (title: string, more: Partial<NewFeature> = {}) => ({ title, text: "Text", created: title, ...more });
  const closed = prompts.showNewFeatures([
    feature("<b>One</b>", { learn_more: "javascript:alert(1)" }),
    feature("Two"),
  ]);
  await isShown(".whatsNewModel");
  expect(saved()).toEqual([{ proc: "app_data_set", app_key: "new_features", data: '{"seen":"Two"}' }]);
  // Lists the texts of visible headings, links and buttons. The first result shows that markup in
  // a title stays plain text, and that a `javascript:` address yields no visible link.
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>(".whatsNewModel :is(h2, a, .promptButtons > *)")]
      .filter((element) => element.checkVisibility())
      .map(({ textContent }) => textContent);
  expect(shown()).toEqual(["<b>One</b>", "Don’t show again", "Next"]);
  await userEvent.keyboard("{Enter}");
  expect(shown()).toEqual(["Two", "Don’t show again", "Back", "Done"]);
  answerNext({ success: "false" });
  // The button shows its new state at once, and goes back to "false" when the failed answer
  // arrives.
  click(".neverShow");
  expect(find(".neverShow")!.ariaPressed).toBe("true");
  await vi.waitFor(() => expect(find(".neverShow")!.ariaPressed).toBe("false"));
  expect(saved()).toEqual([{ proc: "never_show_new_features", on: "1" }]);
  await userEvent.keyboard("{Enter}{Enter}");
  await closed;
  // A notice above the dialog has handled the first key press.
  expect(find(".whatsNewModel")).toBe(null);
});
