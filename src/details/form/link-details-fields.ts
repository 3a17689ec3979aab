/** Description, tags and notes of a bookmark. */
import type { FieldName } from "./types.ts";

export declare class LinkDetailsFields {
  /** The text area. */
  input(name: FieldName): HTMLTextAreaElement | null;
  /** What holds its name and the text area. */
  field(name: FieldName): HTMLElement | null;
  /** Shows other texts. The form's callbacks aren't told. A field that saves itself has to be told by the caller. */
  setValues(values: Partial<Record<FieldName, string | null | undefined>>): this;
  setValue(name: FieldName, value: string): this;
  /** The field waits for its text, or no longer. */
  setLoading(name: FieldName, isLoading: boolean): this;
}
