/**
 * Remembers whether a field still has the value from the account's log. The user may keep typing while a change is
 * being saved, so the event of the earlier change must not replace the newer text. But it counts again if another
 * window has changed the field in between.
 */
export class EventValues {
  readonly #values = new WeakMap<object, Map<string, unknown>>();

  /** Applies the value of an event to a field. */
  write(record: object, field: string, value: unknown): void {
    (record as Record<string, unknown>)[field] = value;
    const values = this.#values.get(record) ?? new Map<string, unknown>();
    this.#values.set(record, values.set(field, value));
  }

  /** Whether the field's value came from an event and hasn't been changed in this page since */
  holds(record: object, field: string): boolean {
    const values = this.#values.get(record);
    return values?.has(field) === true && values.get(field) === (record as Record<string, unknown>)[field];
  }
}
