/** The order of a document's sections, and how a patch changes it */
import type { SealedSectionPatch } from "../../shared/protocol/index.ts";

/** A section's own id, followed by those of its rows, as in the database */
export type StoredSection = readonly [id: string, ...rows: string[]];

/** Represents the start and the end of the document */
const EDGE = "";

/** A circular linked list of sections, because a document may get thousands at once, each between two others */
export class SectionOrder {
  readonly #rows = new Map<string, readonly string[]>();
  readonly #next = new Map([[EDGE, EDGE]]);
  readonly #previous = new Map([[EDGE, EDGE]]);

  constructor(sections: readonly StoredSection[]) {
    for (const [id, ...rows] of sections) this.#insert(id, rows, EDGE);
  }

  get size(): number {
    return this.#rows.size;
  }

  rowsOf(id: string): readonly string[] {
    return this.#rows.get(id) ?? [];
  }

  /**
   * An existing section keeps its position. A new one is inserted after its previous neighbor, otherwise before its
   * next one, otherwise at the end.
   */
  apply(sections: readonly SealedSectionPatch[]): void {
    for (const { id, order } of sections) {
      if (order.length && this.#rows.has(id)) this.#rows.set(id, order);
      else if (!order.length) this.#remove(id);
    }
    /**
     * The section before which to insert a new one if its previous neighbor was deleted. The next one may be new
     * itself.
     */
    const places = new Map<string, string>();
    for (const { before, id } of sections.toReversed()) {
      places.set(id, before && this.#rows.has(before) ? before : (places.get(before ?? EDGE) ?? EDGE));
    }
    for (const { after, id, order } of sections) {
      if (!order.length || this.#rows.has(id)) continue;
      const isBehind = after && this.#rows.has(after);
      this.#insert(id, order, isBehind ? this.#next.get(after)! : places.get(id)!);
    }
  }

  toStored(): StoredSection[] {
    const sections: StoredSection[] = [];
    for (let id = this.#next.get(EDGE)!; id !== EDGE; id = this.#next.get(id)!) sections.push([id, ...this.rowsOf(id)]);
    return sections;
  }

  #insert(id: string, rows: readonly string[], before: string): void {
    this.#rows.set(id, rows);
    this.#link(this.#previous.get(before)!, id);
    this.#link(id, before);
  }

  #remove(id: string): void {
    if (this.#rows.delete(id)) this.#link(this.#previous.get(id)!, this.#next.get(id)!);
  }

  #link(first: string, second: string): void {
    this.#next.set(first, second);
    this.#previous.set(second, first);
  }
}
