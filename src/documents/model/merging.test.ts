/** Three windows edit the same sections. The fixture describes what happens to them. */
import { test } from "vitest";
import { documentCodes } from "../../../shared/protocol/index.ts";
import type { DocumentRow } from "./document-rows.ts";
import type { DocumentResponse, SectionPatch } from "./document-snapshot.ts";
import { type DocumentServer, START, writeTogether } from "./writing-fixture.ts";

/**
 * Stores rows like the account server. An outdated revision is no conflict if the sections in the patch haven't
 * changed.
 */
class Server implements DocumentServer {
  rows = START.sections.map((section): DocumentRow => {
    const part = { id: section.type === "list" ? "i" : "text", text: "", checked: false, end: true };
    const style = section.type === "list" ? { style: section.style } : {};
    const payload = { type: section.type, ...style, parts: [part] };
    return { id: `r${section.id}`, sectionId: section.id, revision: 1, payload };
  });
  title = "";
  titleRevision = 0;
  revision = 1;
  readonly done = new Set<SectionPatch>();

  answer(since: number): DocumentResponse {
    const { revision, title } = this;
    // Only rows saved after `since` are sent, but `order` names the ids of all present rows, so a
    // window can tell from a missing id that a row was deleted.
    const rows = this.rows.filter((row) => row.revision! > since);
    const order = this.rows.map((row) => row.id);
    return { rows, title, revision, order, ete_index: 0, structure_revision: revision, metadata: "" };
  }

  save(since: number, patch: SectionPatch): DocumentResponse {
    // A patch that was already applied is only answered again. Its own rows now have a revision
    // above `since`, so without this a repeated save would be refused as a conflict. Patches are
    // compared as objects, not by content.
    if (this.done.has(patch)) return this.answer(since);
    const rowsOf = (id: string) => this.rows.filter((row) => row.sectionId === id);
    const isSame = patch.sections.every(({ base, id }) => {
      const rows = rowsOf(id);
      // A new section passes with an empty `base`, as it has no rows yet.
      return rows.map((row) => row.id).join() === base.join() && rows.every((row) => row.revision! <= since);
    });
    if (!isSame || (patch.title !== undefined && this.titleRevision > since)) {
      throw Object.assign(new Error("Somebody else has saved."), { code: documentCodes.conflict });
    }
    // Recorded only after the checks, so a refused patch leaves no trace here.
    this.done.add(patch);
    this.revision++;
    if (patch.title !== undefined) [this.title, this.titleRevision] = [patch.title, this.revision];
    for (const section of patch.sections) {
      const old = rowsOf(section.id);
      // Upserted rows come last and so replace old ones with the same id.
      const known = new Map(
        [...old, ...section.upsert.map((row) => ({ ...row, revision: this.revision }))].map((r) => [r.id, r]),
      );
      let place = this.rows.findIndex((row) => row.sectionId === section.id);
      if (place < 0 && "after" in section) {
        // Without rows of `after`, -1 + 1 gives 0, and the place of `before` is tried. If that is
        // missing too, -1 becomes the end of the document.
        place = this.rows.findLastIndex((row) => row.sectionId === section.after) + 1;
        place ||= this.rows.findIndex((row) => row.sectionId === section.before);
        if (place < 0) place = this.rows.length;
      }
      // Old rows that `order` doesn't name disappear here. An empty `order` deletes the section.
      this.rows.splice(place, old.length, ...section.order.map((id) => known.get(id)!));
    }
    return this.answer(since);
  }
}

const SEEDS = Array.from({ length: 60 }, (_, index) => index + 1);

test.each([
  ["merges three windows that only add text", false, 3],
  ["merges three windows that write, delete, join and undo", true, 3],
  ["merges one window with an unreliable network", true, 1],
])("%s", async (_, mayDelete, windowCount) => {
  for (const seed of SEEDS) {
    const told = writeTogether(new Server(), seed, { mayDelete, windowCount });
    // The seed in the message tells which run to repeat, and the original error stays available as
    // its cause.
    await told.catch((cause) => Promise.reject(new Error(`seed ${seed}`, { cause })));
  }
});
