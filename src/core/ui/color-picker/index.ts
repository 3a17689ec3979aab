/** The color picker */
export { type ColorPickerElement, defineColorPicker } from "./color-picker.ts";
