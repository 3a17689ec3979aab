/** The color picker */
export { type ColorPickerElement, defineColorPicker, type PickedColor } from "./color-picker.ts";
