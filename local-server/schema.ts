/**
 * The tables, as steps from one schema version to the next. A step that has been released is never changed: add one.
 * Times are Unix times in milliseconds; flags are 0 and 1.
 */
export const MIGRATIONS: readonly string[] = [
  `
  CREATE TABLE account (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    -- Names the account in addresses: 30 characters a-z and 0-9.
    hash TEXT NOT NULL UNIQUE,
    email TEXT NOT NULL UNIQUE COLLATE NOCASE,
    name TEXT NOT NULL,
    password TEXT NOT NULL,
    icon TEXT NOT NULL DEFAULT '',
    newsletter INTEGER NOT NULL,
    created INTEGER NOT NULL,
    login_count INTEGER NOT NULL
  ) STRICT;

  -- A session belongs to a device, whatever accounts are signed in there.
  CREATE TABLE device (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    created INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE session_token (
    digest TEXT PRIMARY KEY,
    device INTEGER NOT NULL REFERENCES device ON DELETE CASCADE,
    created INTEGER NOT NULL,
    -- The device has sent it at least once, so it has arrived there.
    used INTEGER NOT NULL DEFAULT 0,
    -- When a newer token took its place.
    replaced INTEGER
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX session_token_device ON session_token (device);

  CREATE TABLE signed_in (
    device INTEGER NOT NULL REFERENCES device ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    since INTEGER NOT NULL,
    -- When it ends by itself; NULL on a device that stays signed in.
    until INTEGER,
    PRIMARY KEY (device, account)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX signed_in_account ON signed_in (account);

  -- Every change of an account, in order. The id is the event's own name for all accounts.
  CREATE TABLE event (
    sync_id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    seq INTEGER NOT NULL,
    body TEXT NOT NULL,
    UNIQUE (account, seq)
  ) STRICT;

  CREATE TABLE mail (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    recipient TEXT NOT NULL,
    subject TEXT NOT NULL,
    body TEXT NOT NULL,
    sent INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE client_error (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    received INTEGER NOT NULL,
    report TEXT NOT NULL
  ) STRICT;
  `,
];
