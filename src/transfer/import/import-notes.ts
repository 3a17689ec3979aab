/**
 * The progress of an account's last import, in case it is interrupted: starting again from the beginning would import
 * part of the file twice. The notes contain no text of the file.
 */
import { type DBSchema, openDB } from "idb";
import type { ImportPosition } from "../../../shared/protocol/index.ts";
import { accountDatabaseName } from "../../server/state/index.ts";

export interface ImportCounts {
  completed_items: number;
  imported_bookmarks: number;
  imported_folders: number;
}

export interface ImportNote extends ImportCounts {
  /** The SHA-256 hash of the file */
  digest: string;
  /** The number of items in the file */
  total_items: number;
  /** The position in the last answer */
  position: ImportPosition;
  /** The batch that may have been sent */
  batch: { size: number; request_id: string };
}

interface Contents extends DBSchema {
  notes: { key: "import"; value: ImportNote };
}

/** The record of an account's unfinished import. If the device can't store it, importing still works. */
export class ImportNotes {
  readonly #database;

  constructor(accountHash: string) {
    this.#database = openDB<Contents>(accountDatabaseName(accountHash), 1, {
      upgrade: (database) => void database.createObjectStore("notes"),
      // The user signs out in another window.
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
  console.warn("The progress of the import can't be stored, so it can't be continued after an interruption.", error);
}
