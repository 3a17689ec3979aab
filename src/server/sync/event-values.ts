/**
 * Tells whether a field still holds what the account's log has last put there. People go on typing while their changes
 * are saved: the event of an earlier change must not take the later words away, but it has to count again when another
 * window's change came in between.
 */
export class EventValues {
  readonly #values = new WeakMap<object, Map<string, unknown>>();

  /** Writes an event's value into a field of a record. */
  write(record: object, field: string, value: unknown): void {
    (record as Record<string, unknown>)[field] = value;
    const values = this.#values.get(record) ?? new Map<string, unknown>();
    this.#values.set(record, values.set(field, value));
  }

  /** Whether the field's value came with an event, and nobody in this page has changed it since. */
  holds(record: object, field: string): boolean {
    const values = this.#values.get(record);
    return values?.has(field) === true && values.get(field) === (record as Record<string, unknown>)[field];
  }
}
