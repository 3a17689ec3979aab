/** What others may use of the colour picker. */
export { type ColorPickerElement, defineColorPicker, type PickedColor } from "./color-picker.ts";
