/**
 * The privacy dialog as it is opened by encryption and the onboarding: `npx vite tests/pages/privacy`. "?dim" and
 * "?light" choose a theme, "?lang=de" a language, and the fragment immediately opens one of them. Nothing is saved.
 */
import "../../../src/core/styles/base.css";
import "../../../src/manager/header.css";
import { installBookmarks } from "../../../src/bookmarks/index.ts";
import { bindPageControls } from "../../../src/core/focus/index.ts";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { q } from "../../../src/core/q/index.ts";
import { setLanguage } from "../../../src/core/texts/index.ts";
import { account, type PrivacyDialogOptions } from "../../../src/server/state/index.ts";
import { loadPrivacyDialog } from "../../../src/settings/index.ts";

installPagePlugins();
installBookmarks();
account.settings = { config: {}, display: {} } as typeof account.settings;

const parameters = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) q("html, body").toggleClass(theme, parameters.has(theme));
await setLanguage(
  { language: parameters.get("lang") ?? "en", modified: 1 },
  { writeLocal: false, writeCookie: false, applyDom: true },
);

/** Long enough to see the waiting state. */
const onSave = async () => {
  await new Promise((done) => setTimeout(done, 1500));
  return true;
};
const openings: Record<string, PrivacyDialogOptions> = {
  encryption: { mode: "e2ee", onSave },
  settings: { onSave },
  step: { mode: "onboarding", onSave, onBack: () => {} },
};

async function open(name: string): Promise<void> {
  const dialog = await loadPrivacyDialog();
  await dialog.open(openings[name]);
}

for (const name of Object.keys(openings)) {
  const button = q("<button type='button' class='button captureFocus'></button>").plainText(name);
  button.click(() => void open(name)).appendTo("#openers");
}
q("#openers").css("padding", "78px 20px");
bindPageControls();
const wanted = location.hash.slice(1);
if (wanted in openings) await open(wanted);
document.body.dataset["ready"] = "true";
