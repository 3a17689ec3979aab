/**
 * The dialogs of encryption without an account server: `npx vite tests/pages/encryption`. "?dim" and "?light" choose a
 * theme, "?lang=de" a language, and the fragment opens a dialog. The password is "bookmarks" and the key "lantern";
 * choosing another key shows what happens if the server refuses it.
 */
import "../../../src/core/styles/base.css";
import "../../../src/manager/header.css";
import { installBookmarks } from "../../../src/bookmarks/index.ts";
import { bindPageControls } from "../../../src/core/focus/index.ts";
import { showHardMessage } from "../../../src/core/notices/index.ts";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { q } from "../../../src/core/q/index.ts";
import { lang, setLanguage } from "../../../src/core/texts/index.ts";
import { EncryptionChoiceDialog } from "../../../src/encryption/dialogs/choice-dialog.ts";
import { EncryptionKeyDialog } from "../../../src/encryption/dialogs/key-dialog.ts";
import { KeyGeneratorDialog } from "../../../src/encryption/dialogs/key-generator.ts";
import { EncryptionUnlockDialog, type UnlockOptions } from "../../../src/encryption/dialogs/unlock-dialog.ts";
import { makeKey } from "../../../src/encryption/keys/key-check.ts";
import { installRequestRunner, installRequestServices } from "../../../src/server/requests/index.ts";
import { account } from "../../../src/server/state/index.ts";

installPagePlugins();
installBookmarks();
// These services replace the ones a real page would provide. Paths stay as they are, so requests
// go to the origin of this page, and reports of errors are dropped with the answer false.
installRequestServices({
  absoluteUrlForPath: (path = "/") => path,
  lang,
  hard_message: () => {},
  showHardMessage,
  markErrorHandled: () => {},
  reportClientError: async () => false,
});
installRequestRunner();
// The groups of settings exist but are empty, so reading one setting from them gives undefined
// instead of throwing.
account.settings = { config: {}, display: {}, security: {} } as typeof account.settings;
account.hash = "a".repeat(30);
account.stack = {};

/**
 * Picks the answer by the field "proc" alone. Outcomes are the strings "true" and "false", not
 * booleans, so a plain truth test would take a refusal for a success. Any other "proc" succeeds.
 */
const answer = (fields: FormData | URLSearchParams) => {
  const refusal = { success: "false", item: "pass", failure: "Wrong", password_incorrect: "true" };
  if (fields.get("proc") === "endToEndPassword")
    return fields.get("password") === "bookmarks" ? { success: "true" } : refusal;
  if (fields.get("proc") === "endToEndSwitch") return { success: "false", error: "Here the server refuses every key." };
  return { success: "true" };
};
/**
 * Keeps the browser's own function before the next statement replaces it; calling window.fetch
 * inside the replacement would recurse without end.
 */
const { fetch } = window;
window.fetch = async (address, options) => {
  // Only POST requests are answered here. Anything else, such as modules and styles, still goes to
  // the development server.
  if (options?.method !== "POST") return fetch(address, options);
  // The delay keeps the waiting state of a dialog visible for a moment.
  await new Promise((done) => setTimeout(done, 700));
  // The Request is never sent. It only parses the body, so that forms and URL-encoded fields both
  // arrive as FormData.
  return Response.json(answer(await new Request(location.href, options).formData()));
};

const parameters = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) q("html, body").toggleClass(theme, parameters.has(theme));
await setLanguage(
  { language: parameters.get("lang") ?? "en", modified: 1 },
  { writeLocal: false, writeCookie: false, applyDom: true },
);

/**
 * Takes the event first and returns a callback for the value. tell("left")() writes "left", and
 * tell("key")("lantern") writes key: "lantern", with the value as JSON.
 */
const tell = (event: string) => (value?: unknown) => {
  q("#told").plainText([event, ...(value === undefined ? [] : [JSON.stringify(value)])].join(": "));
};
const { keyCheck } = await makeKey("lantern", false);
/**
 * The current and the previous key have the same check, so "lantern" fits both.
 */
const locked = {
  hash: account.hash,
  key_check: keyCheck,
  key_check_old: keyCheck,
  name: "Mira Sommer",
  email: "mira@example.org",
};

/**
 * The dialog has to be open before its cancel button and its next actions are set. On success the
 * value passed by the dialog is dropped and only "unlocked" is written, while a failure also shows
 * its value.
 */
async function unlock(options: UnlockOptions): Promise<void> {
  await EncryptionUnlockDialog.open({ account: locked, ...options });
  if (options.mode !== "account-unlock") EncryptionUnlockDialog.show_cancel_button();
  EncryptionUnlockDialog.set_next_success_action(() => tell("unlocked")());
  EncryptionUnlockDialog.set_next_failure_action(tell("left"));
}

/**
 * Each name serves twice, as the text of a button and as the fragment that opens the dialog on
 * loading.
 */
const openings: Record<string, () => Promise<unknown>> = {
  async choice() {
    await EncryptionChoiceDialog.open({
      onBack: () => {},
      onChoiceChange: tell("chosen"),
      onComplete: tell("completed"),
    });
    // Not awaited, since this promise settles only when the dialog closes. Waiting for it would
    // keep the page from being marked as ready.
    void EncryptionChoiceDialog.waitForClose().then(tell("closed"));
  },
  async preset() {
    await EncryptionChoiceDialog.open({ presetOnly: true, onComplete: tell("completed") });
    void EncryptionChoiceDialog.waitForClose().then(tell("closed"));
    void EncryptionChoiceDialog.startEncryptionSetup();
  },
  unlock: () => unlock({ mode: "account-unlock" }),
  previous: () => unlock({ mode: "account-unlock", keyType: "previous" }),
  passphrase: () => unlock({}),
  key: () => EncryptionKeyDialog.open("bookmarks"),
  generator: () => KeyGeneratorDialog.open({ onSelect: tell("key"), onCancel: tell("cancelled") }),
};

for (const [name, open] of Object.entries(openings)) {
  const button = q("<button type='button' class='button captureFocus'></button>").plainText(name);
  button.click(() => void open()).appendTo("#openers");
}
q("#openers").css("padding", "78px 20px 20px");
q("#told").css("padding", "0 20px");
bindPageControls();
// "#unlock" becomes "unlock" and runs that entry. Without a fragment the name is empty, no entry
// matches and nothing opens. Because this is awaited, the mark below appears only after the
// opening has finished.
await openings[location.hash.slice(1)]?.();
document.body.dataset["ready"] = "true";
