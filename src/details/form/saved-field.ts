/** What the fields of the form share */
import type { EditableField } from "../../../shared/protocol/index.ts";
import type { TextField } from "../../core/focus/index.ts";
import { q } from "../../core/q/index.ts";

/** Makes a field of a stored bookmark save itself. Other fields are left to their owner. */
export function bindSaver(field: TextField, stackId?: number, parentId?: number): void {
  if (stackId === undefined || parentId === undefined) return;
  field.setAttribute("stack_id", String(stackId));
  field.setAttribute("parent_id", String(parentId));
  q(field as HTMLElement).stackUpdate();
}

/** Announces an edit to other views of the same bookmark. Call this when its record has the new text. */
export function announceEdit(field: TextField, name: EditableField): void {
  field.dispatchEvent(new CustomEvent("dovenix-details-field-change", { bubbles: true, detail: { field: name } }));
}
