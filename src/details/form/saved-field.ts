/** What the fields of the form have in common. */
import type { EditableField } from "../../../shared/protocol/index.ts";
import type { TextField } from "../../core/focus/index.ts";
import { q } from "../../core/q/index.ts";

/** Lets a field of a stored bookmark save itself. Another one is its owner's. */
export function bindSaver(field: TextField, stackId?: number, parentId?: number): void {
  if (stackId === undefined || parentId === undefined) return;
  field.setAttribute("stack_id", String(stackId));
  field.setAttribute("parent_id", String(parentId));
  q(field as HTMLElement).stackUpdate();
}

/** Tells those who show the same bookmark elsewhere of an edit, once its record has the new text. */
export function tellEdit(field: TextField, name: EditableField): void {
  field.dispatchEvent(new CustomEvent("dovenix-details-field-change", { bubbles: true, detail: { field: name } }));
}
