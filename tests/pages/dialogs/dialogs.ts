/**
 * All kinds of messages and dialogs: `npx vite tests/pages/dialogs`. "?dim" and "?light" choose a theme, "?lang=de" a
 * language, and the fragment immediately opens one of them.
 */
import "./dialogs.css";
import { bindPageControls } from "../../../src/core/focus/focus.ts";
import { InterstitialDialog } from "../../../src/core/interstitial-dialog/interstitial-dialog.ts";
import { showHardMessage, showSoftMessage } from "../../../src/core/notices/notices.ts";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { q } from "../../../src/core/q/index.ts";
import { lang, setLanguage } from "../../../src/core/texts/translations.ts";
import { controlOpeners, showControls } from "./controls.ts";

installPagePlugins();

const parameters = new URLSearchParams(location.search);
// The flag forces the class on or off, so a theme that isn't in the address is also removed if the
// HTML sets it.
for (const theme of ["dim", "light"]) q("html, body").toggleClass(theme, parameters.has(theme));
if (parameters.has("reduced")) q("body").addClass("reducedMotion");
await setLanguage(
  { language: parameters.get("lang") ?? "en", modified: 1 },
  { writeLocal: false, writeCookie: false, applyDom: true },
);

/**
 * Looked up once, after the language is set; an earlier call would not find the chosen language.
 */
const cancel = lang("[[Cancel =b4995d]]");

/**
 * Each key is both the label of a button and the fragment that opens the example. Functions keep
 * the examples closed until then.
 */
const openers: Record<string, () => unknown> = {
  notice: () => showHardMessage("Changes could not be saved. Please try again."),
  confirmation: () => showSoftMessage("Thanks for the feedback!"),
  password: () =>
    q("body").prompt(
      "For your security, to log out all Dovenix instances you are also required to enter your current password.",
      {
        title: "Password Verification",
        type: "password",
        buttons: [
          [cancel, null, "close", "cancel", "dark"],
          [
            "Confirm",
            ({ model, textInput }) => {
              // Confirming always counts as a wrong password here. The prompt shakes, and the
              // message appears at the field if the prompt has one.
              q(model).shake();
              textInput?.info("This password is wrong. Please try again.");
            },
            "submit",
          ],
        ],
      },
    ),
  question: () => q("body").prompt("Run this once, or allow it from now on?", { title: "A question" }),
  nested: () => {
    // The inner prompt opens on the outer one's element. Its handler may use `outer`, as it runs
    // on a click, after the assignment.
    const outer = q("body").prompt("The outer one waits.", {
      title: "Outer",
      buttons: [
        [cancel, null, "close", "cancel", "dark"],
        ["Ask again", () => q(outer.model).prompt("The inner one closes alone.", { title: "Inner" }), "submit"],
      ],
    });
    return outer;
  },
  interstitial: () =>
    InterstitialDialog.open({
      publicHeader: true,
      eyebrow: "Public Collection",
      title: "Recipes from Föhr",
      message: "This Collection requires a password before it can be viewed.",
      field: { label: "Password", type: "password", value: "crumble" },
      actions: [
        {
          label: "Open Collection",
          close: false,
          // `close: false` leaves the dialog open after a click, so the error can be read in it.
          onClick: (dialog) => dialog.setError("This password is wrong. Please try again."),
        },
        { label: "Home" },
      ],
    }),
  bubble: () => q("#field").info("E-mail address and password don't match. Please check both."),
  busy: () => q(".busy").buttonLoading(),
  // Ends what `busy` starts, on the same elements.
  ready: () => q(".busy").buttonStopLoading(),
  stripes: () => q("#bar").barLoader(),
  shake: () => q("#field").shake(),
  collapse: () => q("#leaving").collapseRemove(),
  ...controlOpeners,
};

for (const [name, open] of Object.entries(openers)) {
  const button = q("<button type='button' class='button captureFocus'></button>").plainText(name);
  button.click(open).appendTo("#openers");
}
q("#openers").addClass("row");
q(".choice").radio();
showControls();
bindPageControls();
// Runs after the controls are bound, as some examples need them. "#nested" becomes "nested" and
// opens that prompt; without a fragment, or with an unknown one, the lookup gives undefined and
// nothing opens.
openers[location.hash.slice(1)]?.();
document.body.dataset["ready"] = "true";
