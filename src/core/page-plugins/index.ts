/** Members that pages add to `q`: dialogs, bubbles, loaders and small effects */
import { installFocus } from "../focus/index.ts";
import { installNotices } from "../notices/index.ts";
import { installButtonLoader, installTextarea } from "../ui/index.ts";
import { installBarLoader } from "./bar-loader.ts";
import { installEffects } from "./effects.ts";
import { installEmailFields } from "./email-fields.ts";
import { installInfo } from "./info.ts";
import { installPrompt } from "./prompt.ts";
import { installRadio } from "./radio.ts";

export { ask, type Choice } from "./ask.ts";
export { askPassword, type PasswordQuestion, type Refusal } from "./ask-password.ts";
export type { Loader } from "./bar-loader.ts";
export { clearFieldErrors, showFieldError } from "./field-error.ts";
export type { PromptButton, PromptHandle } from "./prompt.ts";

/** Sets up notices, the focus, e-mail fields and the members of this folder for the lifetime of the page. */
export function installPagePlugins(): void {
  installNotices();
  installFocus();
  installButtonLoader();
  installTextarea();
  installBarLoader();
  installEffects();
  installInfo();
  installPrompt();
  installRadio();
  installEmailFields();
}
