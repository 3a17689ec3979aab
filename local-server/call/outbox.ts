/** The mail of the server. It isn't really sent, but printed, and listed at /outbox if this is switched on. */
import type { Database } from "../database/index.ts";

export interface Mail {
  to: string;
  subject: string;
  text: string;
}

export interface SentMail extends Mail {
  /** Unix time in milliseconds */
  sent: number;
}

/** Mails contain addresses and codes for signing in, so only the latest are kept. */
const MAX_MAILS = 100;

export class Outbox {
  readonly #database: Database;
  readonly #print: (block: string) => void;

  constructor(database: Database, print: (block: string) => void) {
    this.#database = database;
    this.#print = print;
  }

  send({ to, subject, text }: Mail): void {
    const { id } = this.#database.run(
      "INSERT INTO mail (recipient, subject, body, sent) VALUES (?, ?, ?, ?)",
      to,
      subject,
      text,
      Date.now(),
    );
    this.#database.run("DELETE FROM mail WHERE id <= ?", id - MAX_MAILS);
    this.#print(`\nMail to ${to}: ${subject}\n${text.replace(/^/gm, "  ")}\n`);
  }

  /** Newest first */
  list(): SentMail[] {
    return this.#database.all<SentMail>(
      `SELECT recipient AS "to", subject, body AS text, sent FROM mail ORDER BY id DESC`,
    );
  }
}
