/** The keyboard focus: dialogs that keep it, text fields, and whether it is visible */
export { bindPageControls, closeModal, focusedElement, installFocus, topmostModal } from "./focus.ts";
export { isKeyboardFocusVisible, takesText } from "./keyboard-modality.ts";
export { ARROW_KEYS, NAVIGATION_KEYS } from "./navigation-keys.ts";
export { guardTextInput, type TextField, type TextInputGuard } from "./text-input-guard.ts";
