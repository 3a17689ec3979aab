/**
 * Where the last import of an account stands, for one that breaks off: part of it is there then, and whoever began anew would have it
 * twice. No word of the file is in it.
 */
import { type DBSchema, openDB } from "idb";
import type { ImportPosition } from "../../../shared/protocol/index.ts";
import { keptDatabase } from "../../server/state/index.ts";

export interface ImportCounts {
  completed_items: number;
  imported_bookmarks: number;
  imported_folders: number;
}

export interface ImportNote extends ImportCounts {
  /** The file's SHA-256. */
  digest: string;
  /** How many items it has. */
  total_items: number;
  /** What the last answer returned. */
  position: ImportPosition;
  /** The batch that may be on its way. */
  batch: { size: number; request_id: string };
}

interface Contents extends DBSchema {
  notes: { key: "import"; value: ImportNote };
}

/** The note of one account. A device that can't keep any imports all the same. */
export class ImportNotes {
  readonly #database;

  constructor(accountHash: string) {
    this.#database = openDB<Contents>(keptDatabase(accountHash), 1, {
      upgrade: (database) => void database.createObjectStore("notes"),
      // Somebody signs out in another window.
      blocking: (_now, _next, { target }) => (target as IDBDatabase).close(),
    });
    this.#database.catch(tell);
  }

  async read(): Promise<ImportNote | undefined> {
    return (await this.#database).get("notes", "import").catch(tell);
  }

  async write(note: ImportNote): Promise<void> {
    await this.#database.then((database) => database.put("notes", note, "import")).catch(tell);
  }

  async forget(): Promise<void> {
    await this.#database.then((database) => database.delete("notes", "import")).catch(tell);
  }

  close(): void {
    this.#database.then((database) => database.close()).catch(tell);
  }
}

function tell(error: unknown): undefined {
  console.warn("An import that breaks off couldn't go on from where it stands.", error);
}
