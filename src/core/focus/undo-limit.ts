/**
 * Limits undo to the edits since the text of a field was last set from code, for example because others have edited it.
 * The browser can't undo earlier ones: it would insert deleted text in the wrong place, or repeat text.
 */
import type { TextField } from "./text-input-guard.ts";

/** Limits undo and redo for as long as the field exists. */
export function limitUndo(field: TextField): void {
  /** The text after the user's last edit */
  let edited: string | undefined;
  /** The text that was last set from code after an edit */
  let oldest: string | undefined;
  let isOldest = false;
  /** How many steps can be redone */
  let undone = 0;
  const beforeInput = (event: InputEvent) => {
    if (edited !== undefined && edited !== field.value) {
      edited = oldest = field.value;
      isOldest = true;
      undone = 0;
    }
    const { inputType } = event;
    const isTooOld = inputType === "historyUndo" ? isOldest : inputType === "historyRedo" && !undone;
    if (isTooOld && oldest !== undefined) event.preventDefault();
  };
  const input = ({ inputType, isTrusted }: InputEvent) => {
    // Code dispatches this event after it has set a text.
    if (!isTrusted) return;
    edited = field.value;
    undone = inputType === "historyUndo" ? undone + 1 : inputType === "historyRedo" ? undone - 1 : 0;
    isOldest = inputType === "historyUndo" && edited === oldest;
  };
  field.addEventListener("beforeinput", (event) => beforeInput(event as InputEvent), true);
  field.addEventListener("input", (event) => input(event as InputEvent), true);
}
