/**
 * Titles and names come from users and web pages. Every function that displays them must show them as they are, not as
 * markup.
 */
import { afterEach, expect, it } from "vitest";
import { InterstitialDialog } from "../interstitial-dialog/interstitial-dialog.ts";
import { hard_message, showHardMessage, showSoftMessage } from "../notices/notices.ts";
import { installPagePlugins } from "../page-plugins/index.ts";
import { q, trustedMarkup } from "../q/index.ts";

installPagePlugins();

const TITLE = `<img src="x" onerror="document.title = 'run'"> & <b>bold</b>`;

afterEach(() => {
  document.body.replaceChildren();
  q("body").trigger("unload");
});

it.each<[kind: string, times: number, show: () => unknown]>([
  ["the notice of a failure", 1, () => hard_message(TITLE, { priority: "P0", category: "page-load" })],
  ["the notice that always shows", 1, () => showHardMessage(TITLE)],
  ["a notice with tags of ours", 1, () => showHardMessage(trustedMarkup(TITLE), null, { plainText: false })],
  ["a word of confirmation", 1, () => showSoftMessage(TITLE)],
  ["a bubble", 1, () => q("body").info(TITLE)],
  ["a question", 3, () => q("body").prompt(TITLE, { title: TITLE, type: "text", buttons: [[TITLE]] })],
  [
    "a dialog before a screen",
    6,
    () =>
      InterstitialDialog.open({
        eyebrow: TITLE,
        title: TITLE,
        message: TITLE,
        detail: TITLE,
        field: { label: TITLE, placeholder: TITLE, value: TITLE },
        actions: [{ label: TITLE }],
      }).then((dialog) => dialog.setError("")),
  ],
])("%s", async (kind, times, show) => {
  await show();
  expect(document.querySelectorAll("img")).toHaveLength(0);
  expect(document.body.textContent.split("<img src=").length - 1).toBe(times);
  if (!kind.includes("of ours")) expect(document.querySelector("b")).toBeNull();
});
