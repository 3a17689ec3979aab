/**
 * The account server's SQLite file. Changes are on the disk when a call returns, so everything that the server confirms
 * afterwards survives a crash or a power cut.
 */
import { closeSync, existsSync, fsyncSync, openSync, renameSync, unlinkSync } from "node:fs";
import { setImmediate as letOthersRun, setTimeout as sleep } from "node:timers/promises";
import Libsql from "libsql";
import { MIGRATIONS } from "./schema.ts";

export type Value = string | number | null | Uint8Array;

/** The data was written by a newer version of the server. */
export class NewerDataError extends Error {}

/** Whether an error means that the stored data is damaged. */
export function isCorruptionError(error: unknown): boolean {
  return error instanceof Libsql.SqliteError && /^SQLITE_(?:CORRUPT|NOTADB)/.test(error.code);
}

/** The path of the backup that was made before the last change of the tables. */
export function backupPathOf(file: string): string {
  return `${file}.copy`;
}

/** Replaces `rmSync`, which fails on Windows in some versions of Node if the path contains letters such as "é". */
function removeFile(path: string): void {
  if (existsSync(path)) unlinkSync(path);
}

/** How long to retry while other programs use a file, and the pause between attempts, in milliseconds */
const MAX_WAIT = 5000;
const PAUSE = 20;

/**
 * Renames a file. Windows refuses this while another program reads the file, and virus scanners read every new file.
 */
function moveFile(from: string, to: string): void {
  for (const deadline = performance.now() + MAX_WAIT; ; ) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      const isHeld = /^(?:EPERM|EACCES|EBUSY)$/.test((error as NodeJS.ErrnoException).code ?? "");
      if (!isHeld || performance.now() > deadline) throw error;
      // This blocks on purpose: nothing may be written before the backup exists.
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE);
    }
  }
}

/** The first schema version that also erases deleted data from the file */
const DELETES_SECURELY = 10;

/**
 * Copying everything blocks all requests, and any user can cause it. So the next copy has to wait for this many times
 * as long as the last one took.
 */
const REST_AFTER_COPY = 20;

/** A connection that only reads */
export class View {
  protected readonly connection: Libsql.Database;
  readonly #statements = new Map<string, Libsql.Statement<[Value[]]>>();

  constructor(file: string) {
    this.connection = new Libsql(file, { timeout: 5000 });
  }

  /** The first row, or undefined */
  one<Row>(sql: string, ...values: Value[]): Row | undefined {
    const row = this.prepared(sql).get(values) as (Row & { _metadata?: unknown }) | undefined;
    // The library adds timing data to single rows, which would end up in answers.
    if (row) delete row._metadata;
    return row;
  }

  /** All rows */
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

/** A view of the data at one moment, while others continue to write */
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
  /** In the time of `performance.now` */
  #nextCopy = 0;

  /** Opens the file, creates it if necessary, and updates its tables. */
  constructor(file: string) {
    super(file);
    this.#file = file;
    this.connection.exec("PRAGMA journal_mode = WAL");
    this.connection.exec("PRAGMA synchronous = FULL");
    this.connection.exec("PRAGMA foreign_keys = ON");
    // Overwrites deleted data in the file.
    this.connection.exec("PRAGMA secure_delete = ON");
    const version = this.#version();
    if (version && version < MIGRATIONS.length) this.#copy();
    // Older versions didn't do this, so remove what they have left.
    if (version && version < DELETES_SECURELY) this.connection.exec("VACUUM");
    this.transaction(() => this.#migrate());
  }

  /** Runs a statement that writes. Returns the id of an inserted row and the number of changed rows. */
  run(sql: string, ...values: Value[]): { id: number; changes: number } {
    const { lastInsertRowid, changes } = this.prepared(sql).run(values);
    return { id: Number(lastInsertRowid), changes };
  }

  /** The size of the database in bytes, including the current transaction */
  get size(): number {
    const sql = `SELECT (page_count - freelist_count) * page_size AS size
      FROM pragma_page_count, pragma_freelist_count, pragma_page_size`;
    return this.one<{ size: number }>(sql)!.size;
  }

  /**
   * Runs `work` in a transaction: if it throws, nothing is stored. Nested transactions join the outer one. `work` must
   * be synchronous, or other requests would write into the same transaction.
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
   * Reads many rows, all from the same moment. `read` yields every few milliseconds, and other requests are answered in
   * between, including those that write.
   */
  async readInPortions<Result>(read: (view: View) => Generator<void, Result>): Promise<Result> {
    // A database in memory has only one connection, so nothing may be written in between.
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
   * Makes sure that data deleted before this call is in none of the database's files: neither in the log of recent
   * changes nor in the backup. Simultaneous calls share one run.
   */
  eraseDeletedData(): Promise<void> {
    this.#forgetting ??= this.#forget().finally(() => {
      this.#forgetting = undefined;
    });
    return this.#forgetting;
  }

  async #forget(): Promise<void> {
    if (this.#file === ":memory:") return;
    const rest = this.#nextCopy - performance.now();
    if (rest > 0) await sleep(rest, undefined, { ref: false });
    // Snapshots still need the log.
    while (this.#idle.length < this.#snapshots.size) await letOthersRun();
    if (existsSync(backupPathOf(this.#file))) {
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

  /** Backs up everything, because a change of the tables can't be undone. */
  #copy(): void {
    const copy = backupPathOf(this.#file);
    const unfinished = `${copy}.new`;
    removeFile(unfinished);
    try {
      this.connection.prepare<[Value[]]>("VACUUM INTO ?").run([unfinished]);
      // SQLite doesn't guarantee that the copy has reached the disk.
      const descriptor = openSync(unfinished, "r+");
      fsyncSync(descriptor);
      closeSync(descriptor);
      moveFile(unfinished, copy);
    } catch (error) {
      // If the disk is full, an incomplete copy would take up room that is needed for everything else.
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
