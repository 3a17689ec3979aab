/**
 * The database schema, as steps from one version to the next. Never change a step that was released; add a new one.
 * Times are Unix times in milliseconds; flags are 0 and 1.
 */

/**
 * An item in the form in which pages receive it, as JSON. Texts with a NUL character are only complete this way. `more`
 * contains pairs of names and columns.
 */
const recordWith = (more: string) => `json_object(
      'stack_id', stack_id, 'parent_id', parent_id, 'order_id', order_id, 'is_url', is_url,
      'nickname', nickname, 'value', value, 'description', description, 'tags', tags, 'notes', notes,
      'title', title, 'keywords', keywords, 'wordcloud', wordcloud, 'icon', icon, 'phone', phone, 'email', email, ${more},
      'ete_index', ete_index, 'web_data_id', web_data_id, 'parse_date', parse_date,
      'created', created
    )`;

/**
 * For a trigger on `signed_in`: ends the push subscriptions of browsers in which the account is no longer signed in.
 */
const END_LOST_SUBSCRIPTIONS = `DELETE FROM push_subscription WHERE account = OLD.account AND NOT EXISTS (
      SELECT 1 FROM signed_in JOIN device ON device.id = signed_in.device
      WHERE device.first = push_subscription.first AND signed_in.account = OLD.account AND NOT signed_out
    );`;

const UNSEEN_SIGNS =
  "\u00AD\u200B\u200C\u200D\u200E\u200F\u202A\u202B\u202C\u202D\u202E\u2060\u2066\u2067\u2068\u2069\uFEFF";

export const MIGRATIONS: readonly string[] = [
  `
  CREATE TABLE account (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    -- Identifies the account in addresses: 30 characters a-z and 0-9
    hash TEXT NOT NULL UNIQUE,
    email TEXT NOT NULL UNIQUE COLLATE NOCASE,
    name TEXT NOT NULL,
    password TEXT NOT NULL,
    icon TEXT NOT NULL DEFAULT '',
    newsletter INTEGER NOT NULL,
    created INTEGER NOT NULL,
    login_count INTEGER NOT NULL
  ) STRICT;

  -- A session belongs to a device, independent of the accounts that are signed in there.
  CREATE TABLE device (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    created INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE session_token (
    digest TEXT PRIMARY KEY,
    device INTEGER NOT NULL REFERENCES device ON DELETE CASCADE,
    created INTEGER NOT NULL,
    -- Whether the device has sent it at least once, which proves that it has received it
    used INTEGER NOT NULL DEFAULT 0,
    -- When it was replaced by a newer token
    replaced INTEGER
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX session_token_device ON session_token (device);

  CREATE TABLE signed_in (
    device INTEGER NOT NULL REFERENCES device ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    since INTEGER NOT NULL,
    -- When the sign-in expires; NULL on a device that stays signed in
    until INTEGER,
    PRIMARY KEY (device, account)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX signed_in_account ON signed_in (account);

  -- Every change of an account, in order. The id is unique among all accounts.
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
  `
  -- Both are empty while the account isn't encrypted. New items are encrypted with the key of this generation.
  ALTER TABLE account ADD COLUMN key_check TEXT NOT NULL DEFAULT '';
  ALTER TABLE account ADD COLUMN ete_index INTEGER NOT NULL DEFAULT 0;

  -- The account that was open last
  ALTER TABLE device ADD COLUMN opened INTEGER REFERENCES account ON DELETE SET NULL;

  -- The items of all accounts. The columns have the names of the fields in records. Ids are never reused.
  CREATE TABLE stack (
    stack_id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    -- The root (0) and the quick bar (-1) have no rows.
    parent_id INTEGER NOT NULL,
    -- The position among the siblings, from 1 to n
    order_id INTEGER NOT NULL,
    is_url INTEGER NOT NULL,
    nickname TEXT NOT NULL,
    value TEXT NOT NULL,
    description TEXT NOT NULL,
    tags TEXT NOT NULL,
    notes TEXT NOT NULL,
    title TEXT NOT NULL DEFAULT '',
    keywords TEXT NOT NULL DEFAULT '',
    wordcloud TEXT NOT NULL DEFAULT '',
    icon TEXT NOT NULL DEFAULT '',
    phone TEXT NOT NULL DEFAULT '',
    email TEXT NOT NULL DEFAULT '',
    address TEXT NOT NULL DEFAULT '',
    ete_index INTEGER NOT NULL,
    -- The number of addresses that a link has had, to which the data read from a web page refers. 0 if no page is read.
    web_data_id INTEGER NOT NULL,
    parse_date INTEGER NOT NULL DEFAULT 0,
    -- "YYYY-MM-DD hh:mm:ss" in UTC, as in records
    created TEXT NOT NULL,
    -- The user has written the title, so the title of the web page doesn't replace it automatically.
    titled INTEGER NOT NULL DEFAULT 0,
    record TEXT GENERATED ALWAYS AS (${recordWith("'address', address")}) VIRTUAL
  ) STRICT;
  CREATE INDEX stack_place ON stack (account, parent_id, order_id);

  -- Adds with a request id, and their events, from which repeated requests are answered.
  CREATE TABLE add_request (
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    request_id TEXT NOT NULL,
    first_sync_id INTEGER NOT NULL,
    last_sync_id INTEGER NOT NULL,
    PRIMARY KEY (account, request_id)
  ) STRICT, WITHOUT ROWID;

  -- Data read from the web page of a link, until it is applied or dismissed.
  CREATE TABLE site_data (
    stack_id INTEGER PRIMARY KEY REFERENCES stack ON DELETE CASCADE,
    web_data_id INTEGER NOT NULL,
    -- "complete", "retrying", "blocked" or "failed"
    status TEXT NOT NULL,
    reason TEXT NOT NULL DEFAULT '',
    -- The page is read again after this time.
    until INTEGER NOT NULL,
    attempts INTEGER NOT NULL,
    http_status INTEGER NOT NULL DEFAULT 0,
    title TEXT NOT NULL DEFAULT '',
    description TEXT NOT NULL DEFAULT '',
    keywords TEXT NOT NULL DEFAULT '',
    icon TEXT NOT NULL DEFAULT ''
  ) STRICT;

  -- Icons and account pictures. Their names are random, because a website that could guess one could find out who has it.
  CREATE TABLE picture (
    name TEXT PRIMARY KEY,
    -- Identical pictures are stored only once.
    digest TEXT NOT NULL UNIQUE,
    -- Whether the content is the text of an encrypted icon
    sealed INTEGER NOT NULL,
    content BLOB NOT NULL
  ) STRICT;

  -- Values are JSON.
  CREATE TABLE setting (
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    category TEXT NOT NULL,
    name TEXT NOT NULL,
    value TEXT NOT NULL,
    modified INTEGER NOT NULL,
    PRIMARY KEY (account, category, name)
  ) STRICT, WITHOUT ROWID;
  CREATE TABLE app_data (
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    app_key TEXT NOT NULL,
    data_key TEXT NOT NULL,
    value TEXT NOT NULL,
    PRIMARY KEY (account, app_key, data_key)
  ) STRICT, WITHOUT ROWID;
  `,
  `
  -- Failed logins by password, and those whose password is being checked.
  CREATE TABLE login_attempt (
    id INTEGER PRIMARY KEY,
    email TEXT NOT NULL COLLATE NOCASE,
    at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX login_attempt_email ON login_attempt (email, at);

  -- E-mails with a code and a link for signing in. Both are stored as digests; "" matches nothing.
  CREATE TABLE email_login (
    request TEXT PRIMARY KEY,
    email TEXT NOT NULL COLLATE NOCASE,
    code TEXT NOT NULL,
    link TEXT NOT NULL,
    sent INTEGER NOT NULL,
    wrong_codes INTEGER NOT NULL DEFAULT 0,
    used INTEGER NOT NULL DEFAULT 0
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX email_login_email ON email_login (email, sent);

  -- Requests of programs and devices to be signed in by the user.
  CREATE TABLE approval (
    request TEXT PRIMARY KEY,
    -- "extension", "cli", "raycast" or "mcp"
    kind TEXT NOT NULL,
    created INTEGER NOT NULL,
    -- The account for which it was approved; NULL until then
    account INTEGER REFERENCES account ON DELETE CASCADE,
    -- Whether the program or device has been signed in
    used INTEGER NOT NULL DEFAULT 0
  ) STRICT, WITHOUT ROWID;
  `,
  `
  -- Folders that their owners have published, each at its own address.
  CREATE TABLE collection (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    -- The published folder; 0 for the whole account
    folder INTEGER NOT NULL,
    -- Its name in addresses: a-z, 0-9 and "-"
    path TEXT NOT NULL UNIQUE,
    title TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    icon TEXT NOT NULL DEFAULT '',
    -- Both are hashed; "" means no password.
    password TEXT NOT NULL DEFAULT '',
    kiosk_password TEXT NOT NULL DEFAULT '',
    -- If 0, only administrators can open it.
    published INTEGER NOT NULL DEFAULT 1,
    created INTEGER NOT NULL,
    UNIQUE (account, folder)
  ) STRICT;

  -- Values are JSON.
  CREATE TABLE collection_setting (
    collection INTEGER NOT NULL REFERENCES collection ON DELETE CASCADE,
    category TEXT NOT NULL,
    name TEXT NOT NULL,
    value TEXT NOT NULL,
    PRIMARY KEY (collection, category, name)
  ) STRICT, WITHOUT ROWID;

  -- Accounts that have been given access to a collection, or have requested it.
  CREATE TABLE collection_access (
    collection INTEGER NOT NULL REFERENCES collection ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    -- "read", "write" or "admin"
    role TEXT NOT NULL,
    -- "pending", "approved" or "denied"
    status TEXT NOT NULL,
    -- One account may have several rows, for example if it may read and has requested to write.
    PRIMARY KEY (collection, account, role)
  ) STRICT, WITHOUT ROWID;

  -- The devices on which the collection's password has been entered.
  CREATE TABLE collection_visit (
    collection INTEGER NOT NULL REFERENCES collection ON DELETE CASCADE,
    device INTEGER NOT NULL REFERENCES device ON DELETE CASCADE,
    PRIMARY KEY (collection, device)
  ) STRICT, WITHOUT ROWID;

  -- The changes in a collection, in order. Visitors receive no other events of the account.
  CREATE TABLE collection_event (
    sync_id INTEGER PRIMARY KEY AUTOINCREMENT,
    collection INTEGER NOT NULL REFERENCES collection ON DELETE CASCADE,
    seq INTEGER NOT NULL,
    -- The event of the account that caused it
    cause INTEGER NOT NULL,
    body TEXT NOT NULL,
    UNIQUE (collection, seq)
  ) STRICT;
  CREATE INDEX collection_event_cause ON collection_event (cause);
  `,
  `
  -- Writes with a request id, from which repeated requests are answered.
  CREATE TABLE request (
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    -- The account that sent the request. Visitors of a public collection may write to its owner's account.
    caller INTEGER NOT NULL,
    request_id TEXT NOT NULL,
    -- JSON: the ids of its events
    events TEXT NOT NULL,
    -- JSON: the fields of its answer, with only the ids of added items. NULL if they must not be stored.
    fields TEXT,
    -- When it is deleted; NULL for adds, which are never deleted
    until INTEGER,
    PRIMARY KEY (account, caller, request_id)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX request_until ON request (until) WHERE until IS NOT NULL;

  WITH added AS (
    SELECT
      add_request.*,
      sync_id,
      json_object('added', json_extract(body, '$.stack_id'), 'sync_id', sync_id) AS item
    FROM add_request JOIN event ON sync_id BETWEEN first_sync_id AND last_sync_id
  )
  INSERT INTO request
  SELECT
    account,
    account,
    request_id,
    json_group_array(sync_id ORDER BY sync_id),
    CASE
      WHEN first_sync_id = last_sync_id THEN max(item)
      ELSE json_object(
        'folders', json_group_array(json(item) ORDER BY sync_id) FILTER (WHERE sync_id < last_sync_id),
        'bookmark', json(max(item) FILTER (WHERE sync_id = last_sync_id))
      )
    END,
    NULL
  FROM added GROUP BY account, request_id;
  DROP TABLE add_request;

  -- Finds the folders of a tree without reading its links
  CREATE INDEX stack_folder ON stack (account, parent_id) WHERE is_url = 0;
  `,
  `
  -- A row of "device" is one session of a device. Each sign-in starts a new one, which takes over the last one's accounts.
  -- The first session of the same device
  ALTER TABLE device ADD COLUMN first INTEGER;
  UPDATE device SET first = id;
  CREATE INDEX device_first ON device (first);
  -- The session that this one replaces as soon as it is used
  ALTER TABLE device ADD COLUMN follows INTEGER REFERENCES device ON DELETE SET NULL;
  CREATE INDEX device_follows ON device (follows) WHERE follows IS NOT NULL;
  -- The account that is then signed out on all other devices
  ALTER TABLE device ADD COLUMN revokes INTEGER REFERENCES account ON DELETE SET NULL;

  -- Signed out: the device has no access any more, but the account still knows it.
  ALTER TABLE signed_in ADD COLUMN signed_out INTEGER NOT NULL DEFAULT 0;

  -- Wrong passwords, and those that are being checked.
  CREATE TABLE wrong_guess (
    id INTEGER PRIMARY KEY,
    -- A digest of what the password is for, and who tried it, so that no addresses are stored
    guess TEXT NOT NULL,
    at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX wrong_guess_guess ON wrong_guess (guess, at);
  CREATE INDEX wrong_guess_at ON wrong_guess (at);
  DROP TABLE login_attempt;

  -- Who requested the e-mail: the first session of a device that the account knows, or 0, and the network.
  ALTER TABLE email_login ADD COLUMN device INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE email_login ADD COLUMN network TEXT NOT NULL DEFAULT '';
  `,
  `
  -- Pictures that were stored before they were checked. The server checks them at its next start.
  CREATE TABLE unchecked_picture (
    name TEXT PRIMARY KEY
  ) STRICT, WITHOUT ROWID;
  INSERT INTO unchecked_picture SELECT name FROM picture WHERE sealed = 0;

  -- Remove the texts from the logs of collections, because visitors could read deleted texts there.
  UPDATE collection_event SET body = json_set(
    body,
    '$.stack.nickname', '', '$.stack.value', '', '$.stack.description', '', '$.stack.tags', '', '$.stack.notes', '',
    '$.stack.title', '', '$.stack.keywords', '', '$.stack.wordcloud', '', '$.stack.phone', '', '$.stack.email', '',
    '$.stack.address', '', '$.stack.icon', ''
  ) WHERE json_extract(body, '$.event_action') = 'add';
  UPDATE collection_event SET body = json_set(body, '$.value', '')
  WHERE json_extract(body, '$.event_action') = 'edit' AND json_extract(body, '$.key') <> 'web_data_id';
  `,
  `
  -- Calls of the command line, which count towards its limits.
  CREATE TABLE command_line_call (
    id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    writes INTEGER NOT NULL,
    at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX command_line_call_account ON command_line_call (account, writes, at);
  `,
  `
  -- The kinds of client with which each account has been opened.
  CREATE TABLE client_kind (
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    kind TEXT NOT NULL,
    PRIMARY KEY (account, kind)
  ) STRICT, WITHOUT ROWID;
  `,
  `
  -- JSON: the links that a web page mentions. The column was never used under its old name.
  ALTER TABLE stack DROP COLUMN record;
  ALTER TABLE stack RENAME COLUMN address TO links;
  ALTER TABLE stack ADD COLUMN record TEXT GENERATED ALWAYS AS (${recordWith("'links', links")}) VIRTUAL;

  -- The check value of the previous key, while a conversion is running
  ALTER TABLE account ADD COLUMN key_check_old TEXT NOT NULL DEFAULT '';
  -- When the key was last changed; 0 if there is no key
  ALTER TABLE account ADD COLUMN key_changed INTEGER NOT NULL DEFAULT 0;
  -- The last generation of any key, because none is used twice
  ALTER TABLE account ADD COLUMN last_ete_index INTEGER NOT NULL DEFAULT 0;
  UPDATE account SET last_ete_index = ete_index;
  -- Whether a conversion is running. Only the conversion may then write items.
  ALTER TABLE account ADD COLUMN converting INTEGER NOT NULL DEFAULT 0;

  -- The latest conversion of each account: turning encryption on or off, or changing the key.
  CREATE TABLE conversion (
    account INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE,
    id TEXT NOT NULL,
    -- "converting", "paused" or "done". The outcome says how it ended.
    phase TEXT NOT NULL,
    outcome TEXT NOT NULL DEFAULT '',
    -- The number of items and icons
    processed INTEGER NOT NULL DEFAULT 0,
    total INTEGER NOT NULL,
    -- The account's values before the conversion
    source_ete_index INTEGER NOT NULL,
    source_key_check TEXT NOT NULL,
    -- The number of the event that announced it
    switched INTEGER NOT NULL,
    -- Whether unused parts of the database file may still contain unencrypted texts
    leaves_traces INTEGER NOT NULL DEFAULT 0
  ) STRICT;

  -- Items as they were before a conversion changed them, until it ends.
  CREATE TABLE original (
    stack_id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    parent_id INTEGER NOT NULL,
    order_id INTEGER NOT NULL,
    is_url INTEGER NOT NULL,
    nickname TEXT NOT NULL,
    value TEXT NOT NULL,
    description TEXT NOT NULL,
    tags TEXT NOT NULL,
    notes TEXT NOT NULL,
    title TEXT NOT NULL,
    keywords TEXT NOT NULL,
    wordcloud TEXT NOT NULL,
    icon TEXT NOT NULL,
    phone TEXT NOT NULL,
    email TEXT NOT NULL,
    links TEXT NOT NULL,
    ete_index INTEGER NOT NULL,
    web_data_id INTEGER NOT NULL,
    parse_date INTEGER NOT NULL,
    created TEXT NOT NULL,
    titled INTEGER NOT NULL,
    -- The number of this item among those that were skipped; NULL for all others
    skipped INTEGER
  ) STRICT;
  CREATE INDEX original_account ON original (account);
  `,
  `
  -- Sign-ins by password that wait for a code. They give no access until then.
  CREATE TABLE waiting_sign_in (
    device INTEGER NOT NULL REFERENCES device ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    since INTEGER NOT NULL,
    -- Whether the account is to stay signed in
    stays INTEGER NOT NULL,
    PRIMARY KEY (device, account)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX waiting_sign_in_account ON waiting_sign_in (account);

  -- The purpose of the e-mail: "login" signs in, "code" completes a login by password, "recovery" sets a new password.
  ALTER TABLE email_login ADD COLUMN purpose TEXT NOT NULL DEFAULT 'login';
  -- The account whose login by password the code completes, and the first session of the device that is waiting.
  ALTER TABLE email_login ADD COLUMN account INTEGER REFERENCES account ON DELETE CASCADE;
  ALTER TABLE email_login ADD COLUMN waiting INTEGER NOT NULL DEFAULT 0;
  CREATE INDEX email_login_account ON email_login (account) WHERE account IS NOT NULL;

  -- Whether a code or link that was sent to the account's e-mail address has been used
  ALTER TABLE account ADD COLUMN email_confirmed INTEGER NOT NULL DEFAULT 0;

  -- Codes with which a signed-in device signs in another one. Both secrets are stored as digests.
  CREATE TABLE device_code (
    code TEXT PRIMARY KEY,
    monitor TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    created INTEGER NOT NULL,
    used INTEGER NOT NULL DEFAULT 0
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX device_code_account ON device_code (account);

  -- Notifications in e-mails and on devices, with a link into the account.
  CREATE TABLE notification (
    -- The digest of the link's hash
    digest TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    -- The text of the notification
    text TEXT NOT NULL,
    -- The target of the link: a path within the account, or ""
    target TEXT NOT NULL,
    until INTEGER NOT NULL
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX notification_account ON notification (account);

  -- Deleted accounts, until none of their data is left in unused parts of the database files.
  CREATE TABLE removal (
    id INTEGER PRIMARY KEY
  ) STRICT;

  CREATE INDEX approval_account ON approval (account) WHERE account IS NOT NULL;
  `,
  `
  -- Ratings of the application by its users.
  CREATE TABLE feedback (
    id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    stars INTEGER NOT NULL,
    reason TEXT NOT NULL,
    -- The review site that the user then opened
    review TEXT NOT NULL DEFAULT '',
    at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX feedback_account ON feedback (account);
  `,
  `
  -- Collections are deleted together with their folders.
  DELETE FROM collection WHERE folder <> 0 AND NOT EXISTS (SELECT 1 FROM stack WHERE stack_id = folder);
  `,
  `
  -- Reminders, until they are dismissed or canceled. Each account can have one for each item.
  CREATE TABLE reminder (
    reminder_id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    -- May belong to a collection of another account
    stack_id INTEGER NOT NULL REFERENCES stack ON DELETE CASCADE,
    -- In UTC, in the format that pages expect
    remind_at TEXT NOT NULL,
    created TEXT NOT NULL,
    -- The item's title; "" on encrypted accounts
    label TEXT NOT NULL,
    note TEXT NOT NULL,
    note_ete_index INTEGER NOT NULL,
    UNIQUE (account, stack_id)
  ) STRICT;
  CREATE INDEX reminder_item ON reminder (stack_id);

  -- Reminders as they were before a conversion changed them or their items, until it ends.
  CREATE TABLE reminder_original (
    reminder_id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    stack_id INTEGER NOT NULL,
    remind_at TEXT NOT NULL,
    created TEXT NOT NULL,
    label TEXT NOT NULL,
    note TEXT NOT NULL,
    note_ete_index INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX reminder_original_account ON reminder_original (account);

  -- Push subscriptions of browsers, for reminders while no page is open.
  CREATE TABLE push_subscription (
    id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    -- The first session of the device
    first INTEGER NOT NULL,
    endpoint TEXT NOT NULL,
    p256dh TEXT NOT NULL,
    auth TEXT NOT NULL,
    -- When the sign-in expires; NULL if the user stays signed in
    until INTEGER,
    UNIQUE (account, endpoint)
  ) STRICT;
  CREATE INDEX push_subscription_device ON push_subscription (first, account);

  -- Subscriptions always end with the sign-in. Otherwise a shared computer would continue to show titles.
  CREATE TRIGGER push_ends_with_sign_out AFTER UPDATE OF signed_out ON signed_in WHEN NEW.signed_out BEGIN
    ${END_LOST_SUBSCRIPTIONS}
  END;
  CREATE TRIGGER push_ends_with_sign_in AFTER DELETE ON signed_in BEGIN
    ${END_LOST_SUBSCRIPTIONS}
  END;
  `,
  `
  -- Text documents. Their title and the generation of their key are stored with the item.
  CREATE TABLE document (
    stack_id INTEGER PRIMARY KEY REFERENCES stack ON DELETE CASCADE,
    -- Increases with each change. Pages request the changes since the revision that they have.
    revision INTEGER NOT NULL,
    -- The revisions in which the title and the order of rows last changed
    title_revision INTEGER NOT NULL,
    structure_revision INTEGER NOT NULL,
    -- JSON: the sections in order, each as a list of its own id and the ids of its rows
    sections TEXT NOT NULL,
    -- The whole document in the older format; NULL once it is stored in rows
    body TEXT,
    -- The keys that encrypt references to bookmarks are derived from this.
    secret TEXT NOT NULL DEFAULT (hex(randomblob(32)))
  ) STRICT;

  CREATE TABLE document_row (
    stack_id INTEGER NOT NULL REFERENCES document ON DELETE CASCADE,
    id TEXT NOT NULL,
    section TEXT NOT NULL,
    revision INTEGER NOT NULL,
    -- The length that the body has when encrypted, even if it isn't
    size INTEGER NOT NULL,
    body TEXT NOT NULL,
    PRIMARY KEY (stack_id, id)
  ) STRICT;
  CREATE INDEX document_row_revision ON document_row (stack_id, revision);

  -- Renaming the item changes the document.
  CREATE TRIGGER document_title AFTER UPDATE OF nickname ON stack WHEN NEW.nickname <> OLD.nickname BEGIN
    UPDATE document SET revision = revision + 1, title_revision = revision + 1 WHERE stack_id = NEW.stack_id;
  END;

  -- Documents as they were before a conversion changed or removed them, until it ends.
  CREATE TABLE document_original (
    stack_id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    revision INTEGER NOT NULL,
    title_revision INTEGER NOT NULL,
    structure_revision INTEGER NOT NULL,
    sections TEXT NOT NULL,
    body TEXT,
    secret TEXT NOT NULL
  ) STRICT;
  CREATE INDEX document_original_account ON document_original (account);

  CREATE TABLE document_row_original (
    stack_id INTEGER NOT NULL REFERENCES document_original ON DELETE CASCADE,
    id TEXT NOT NULL,
    section TEXT NOT NULL,
    revision INTEGER NOT NULL,
    size INTEGER NOT NULL,
    body TEXT NOT NULL,
    PRIMARY KEY (stack_id, id)
  ) STRICT;
  `,
  `
  -- All background pictures that an account has ever used, so that earlier looks and themes can still show them.
  CREATE TABLE background (
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    -- The name of the picture
    name TEXT NOT NULL,
    PRIMARY KEY (account, name)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX background_name ON background (name);
  `,
  `
  -- Themes that users have saved.
  CREATE TABLE user_theme (
    -- In the order in which they were first saved
    place INTEGER PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
    id TEXT NOT NULL,
    name TEXT NOT NULL,
    -- The theme file as text
    file TEXT NOT NULL,
    -- A data URL, or ""
    preview TEXT NOT NULL,
    -- When it was last saved or renamed, in milliseconds
    saved INTEGER NOT NULL,
    UNIQUE (account, id)
  ) STRICT;
  `,
  `
  -- Check SVG images again, because some of them turned out to freeze pages.
  INSERT OR IGNORE INTO unchecked_picture SELECT name FROM picture WHERE sealed = 0 AND name LIKE '%.svg';
  `,
  `
  -- Check SVG images again, because they are now only stored as bitmaps.
  INSERT OR IGNORE INTO unchecked_picture SELECT name FROM picture WHERE sealed = 0 AND name LIKE '%.svg';
  `,
  `
  -- Remove invisible characters from copied e-mail addresses. Pages no longer send them, so their owners couldn't sign in.
  UPDATE OR IGNORE account SET email = ${[...UNSEEN_SIGNS].reduce((text, sign) => `replace(${text}, '${sign}', '')`, "email")};
  `,
];
