/**
 * The account server's one SQLite file. What a call has written is on the disk when it returns, so whatever the server
 * acknowledges afterwards survives a kill or a power cut.
 */
import { closeSync, existsSync, fsyncSync, openSync, renameSync, unlinkSync } from "node:fs";
import { setImmediate as letOthersRun, setTimeout as sleep } from "node:timers/promises";
import Libsql from "libsql";
import { MIGRATIONS } from "./schema.ts";

export type Value = string | number | null | Uint8Array;

/** The stored data comes from a version of the server that this one doesn't know. */
export class NewerDataError extends Error {}

/** Whether an error says that the stored data are damaged. */
export function isDamage(error: unknown): boolean {
  return error instanceof Libsql.SqliteError && /^SQLITE_(?:CORRUPT|NOTADB)/.test(error.code);
}

/** Where the copy of a database file lies that was made before its tables changed last. */
export function copyOf(file: string): string {
  return `${file}.copy`;
}

/** Not `rmSync`: on Windows, some versions of Node fail there where the path has letters such as "é". */
function removeFile(path: string): void {
  if (existsSync(path)) unlinkSync(path);
}

/** How long other programs may keep a file where it is, and how long we wait in between, in milliseconds. */
const LONGEST_HOLD = 5000;
const PAUSE = 20;

/** Windows moves no file that another program reads, and virus scanners read each new one for a moment. */
function moveFile(from: string, to: string): void {
  for (const deadline = performance.now() + LONGEST_HOLD; ; ) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      const isHeld = /^(?:EPERM|EACCES|EBUSY)$/.test((error as NodeJS.ErrnoException).code ?? "");
      if (!isHeld || performance.now() > deadline) throw error;
      // Nothing may be written before the copy is there.
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE);
    }
  }
}

/** The first schema version whose server leaves nothing of deleted texts in the file. */
const DELETES_SECURELY = 10;

/** Nobody is served while everything is copied. So the next copy waits for so many times as long: anybody can cause one. */
const REST_AFTER_COPY = 20;

/** One connection to the file, as far as it reads. */
export class View {
  protected readonly connection: Libsql.Database;
  readonly #statements = new Map<string, Libsql.Statement<[Value[]]>>();

  constructor(file: string) {
    this.connection = new Libsql(file, { timeout: 5000 });
  }

  /** The first row, or nothing. */
  one<Row>(sql: string, ...values: Value[]): Row | undefined {
    const row = this.prepared(sql).get(values) as (Row & { _metadata?: unknown }) | undefined;
    // The library puts its own timing into single rows; they go on into answers.
    if (row) delete row._metadata;
    return row;
  }

  /** Every row. */
  all<Row>(sql: string, ...values: Value[]): Row[] {
    return this.prepared(sql).all(values) as Row[];
  }

  protected prepared(sql: string): Libsql.Statement<[Value[]]> {
    let statement = this.#statements.get(sql);
    if (!statement) {
      statement = this.connection.prepare<[Value[]]>(sql);
      this.#statements.set(sql, statement);
    }
    return statement;
  }
}

/** A view that holds one moment while others write. */
class Snapshot extends View {
  begin(): void {
    this.connection.exec("BEGIN");
  }

  end(): void {
    this.connection.exec("COMMIT");
  }

  close(): void {
    this.connection.close();
  }
}

export class Database extends View {
  readonly #file: string;
  readonly #snapshots = new Set<Snapshot>();
  readonly #idle: Snapshot[] = [];
  #forgetting: Promise<void> | undefined;
  /** By the clock of `performance`. */
  #nextCopy = 0;

  /** Opens the file, creates it when missing and brings its tables up to date. */
  constructor(file: string) {
    super(file);
    this.#file = file;
    this.connection.exec("PRAGMA journal_mode = WAL");
    this.connection.exec("PRAGMA synchronous = FULL");
    this.connection.exec("PRAGMA foreign_keys = ON");
    // What was deleted or written over is gone from the file, too.
    this.connection.exec("PRAGMA secure_delete = ON");
    const version = this.#version();
    if (version && version < MIGRATIONS.length) this.#copy();
    // Older versions have left it there.
    if (version && version < DELETES_SECURELY) this.connection.exec("VACUUM");
    this.transaction(() => this.#migrate());
  }

  /** Runs one writing statement; answers the id of an inserted row and the number of changed ones. */
  run(sql: string, ...values: Value[]): { id: number; changes: number } {
    const { lastInsertRowid, changes } = this.prepared(sql).run(values);
    return { id: Number(lastInsertRowid), changes };
  }

  /** How many bytes it takes up, with what the transaction under way has written. */
  get size(): number {
    const sql = `SELECT (page_count - freelist_count) * page_size AS size
      FROM pragma_page_count, pragma_freelist_count, pragma_page_size`;
    return this.one<{ size: number }>(sql)!.size;
  }

  /**
   * Everything that `work` writes is stored together, or nothing is when it throws. A transaction within another joins
   * it. `work` can't wait for anything: other requests would write into its transaction meanwhile.
   */
  transaction<Result>(work: () => Result): Result {
    if (this.connection.inTransaction) return work();
    this.connection.exec("BEGIN IMMEDIATE");
    try {
      const result = work();
      if (result instanceof Promise) throw new TypeError("A transaction's work must not be asynchronous.");
      this.connection.exec("COMMIT");
      return result;
    } catch (error) {
      if (this.connection.inTransaction) this.connection.exec("ROLLBACK");
      throw error;
    }
  }

  /**
   * Reads what may be thousands of rows, all as they are now. `read` yields after each portion of some milliseconds, and
   * before it goes on, other requests are answered, writes too.
   */
  async inPortions<Result>(read: (view: View) => Generator<void, Result>): Promise<Result> {
    // What lies in memory has only one connection: there nobody may write in between.
    if (this.#file === ":memory:") {
      const portions = read(this);
      let next = portions.next();
      while (!next.done) next = portions.next();
      return next.value;
    }
    const snapshot = this.#idle.pop() ?? new Snapshot(this.#file);
    this.#snapshots.add(snapshot);
    snapshot.begin();
    try {
      const portions = read(snapshot);
      let next = portions.next();
      while (!next.done) {
        await letOthersRun();
        next = portions.next();
      }
      return next.value;
    } finally {
      snapshot.end();
      this.#idle.push(snapshot);
    }
  }

  /**
   * Makes sure that what was deleted or written over before stands in no file of the database's: neither among the latest changes nor in
   * the copy that was made before the tables changed. All who ask before it happens wait for the same.
   */
  forgetDeleted(): Promise<void> {
    this.#forgetting ??= this.#forget().finally(() => {
      this.#forgetting = undefined;
    });
    return this.#forgetting;
  }

  async #forget(): Promise<void> {
    if (this.#file === ":memory:") return;
    const rest = this.#nextCopy - performance.now();
    if (rest > 0) await sleep(rest, undefined, { ref: false });
    // Whoever reads an earlier moment still needs what has changed since.
    while (this.#idle.length < this.#snapshots.size) await letOthersRun();
    if (existsSync(copyOf(this.#file))) {
      const begun = performance.now();
      this.#copy();
      const ended = performance.now();
      this.#nextCopy = ended + REST_AFTER_COPY * (ended - begun);
    }
    this.connection.exec("PRAGMA wal_checkpoint(TRUNCATE)");
  }

  close(): void {
    for (const snapshot of this.#snapshots) snapshot.close();
    this.connection.close();
  }

  #version(): number {
    return this.one<{ user_version: number }>("PRAGMA user_version")?.user_version ?? 0;
  }

  /** Copies everything: a change of the tables can't be taken back. */
  #copy(): void {
    const copy = copyOf(this.#file);
    const unfinished = `${copy}.new`;
    removeFile(unfinished);
    try {
      this.connection.prepare<[Value[]]>("VACUUM INTO ?").run([unfinished]);
      // SQLite leaves it to others when a copy reaches the disk.
      const descriptor = openSync(unfinished, "r+");
      fsyncSync(descriptor);
      closeSync(descriptor);
      moveFile(unfinished, copy);
    } catch (error) {
      // On a full disk it would take the room that everything else needs.
      removeFile(unfinished);
      throw error;
    }
  }

  #migrate(): void {
    const version = this.#version();
    if (version > MIGRATIONS.length) throw new NewerDataError(`Schema version ${version} is unknown.`);
    for (const migration of MIGRATIONS.slice(version)) this.connection.exec(migration);
    this.connection.exec(`PRAGMA user_version = ${MIGRATIONS.length}`);
  }
}
