/**
 * Every procedure that a page posts and the account server answers, declared once: the posted fields, the answer,
 * and whether it only reads. The request path and the server import this table, so that neither can drift.
 *
 * To add a procedure: declare it here, answer it in a file of `local-server/`.
 */
import type { PreparedIcon, SiteData, SiteDataProgress, StackMap, StackRecord } from "../bookmarks/index.ts";
import type { SyncEvent } from "./sync-event.ts";

/** Flags travel as texts. A flag that is off is left out where its presence is what counts. */
export type Flag = "true" | "false";
/** Numbers may come back from a form as text. */
export type Num = number | string;

/**
 * The number of the last event that the page has applied. The engine's `get` may be posted as it is: it is asked when the
 * request is sent.
 */
export type Cursor = Num | (() => Num | undefined);

/**
 * What every answer may hold. `error` and `failure` are texts for people and may be translation markers; `code` is for
 * programs.
 */
export interface Answer {
  success?: Flag;
  error?: string;
  failure?: string;
  code?: string;
  /** The account isn't signed in on this device. */
  redirect_to_login?: "true";
}

/** A refusal of a sign-in form: one message for each faulty input, under that input's name. */
export interface FormRefusal extends Answer {
  /** A message for the whole form; `failure` is its code. */
  form?: string;
  name?: string;
  email?: string;
  pass?: string;
}

/** One account that this device is signed in to. */
export interface AccountRow {
  name: string;
  email: string;
  /** The avatar's name, or "" for none. */
  icon: string;
}

export interface SignedInAnswer extends Answer, AccountRow {
  success: "true";
  /**
   * A new session token, for pages that can protect it. Empty when the device keeps the one that it has, and for other
   * pages: they get a cookie.
   */
  token: string;
  /** The account's 30-character hash. */
  hash: string;
}

/** The chosen account isn't signed in on this device any more: the page shows `message` and reads the list again. */
export const ACCOUNT_SIGNED_OUT = "account_signed_out";

/** In the answers of signing in, `failure` is a code; the text stands in `message`. */
export interface SignInRefusal extends Answer {
  success: "false";
  message?: string;
}

/** Why a sign-in by e-mail went no further. */
export const EMAIL_LOGIN_FAILURES = {
  /** Too many mails to this address; `retry_after` tells when the next one may go. */
  throttled: "email_throttled",
  /** This is no e-mail address. */
  invalidAddress: "email_invalid",
  /** The server can't send mail at the moment. */
  notSent: "email_not_sent",
  /** The code or link is wrong, used or too old. */
  invalidCode: "email_code_invalid",
} as const;

export interface EmailLoginRefusal extends SignInRefusal {
  /** In seconds. */
  retry_after?: number;
}

/** Who asks to be signed in: the extension, or a browser login; the command line; the launcher; an AI application. */
export type ApprovalKind = "extension" | "cli" | "raycast" | "mcp";

/**
 * Where the approvals of programs are posted to, below the server's address, without a procedure name: the path is followed
 * by "status" or "approve". Those of the extension have procedures.
 */
export const APPROVAL_PATHS = {
  cli: "/cli/auth-",
  raycast: "/raycast/auth-",
  mcp: "/mcp/auth-",
} as const satisfies Record<Exclude<ApprovalKind, "extension">, string>;

/** The request to be signed in has run out, or it was answered already. */
export const APPROVAL_CLOSED = "approval_closed";

/** How a request to be signed in stands. One flag is set, or `failure` is. */
export interface ApprovalAnswer extends Answer {
  approved?: "true";
  /** It waits for somebody to approve it. */
  pending?: "true";
  /** No account is signed in on this device. */
  login_required?: "true";
  /** The chosen account isn't signed in here any more, but others are. */
  choose_account?: "true";
  message?: string;
}

/** The account's settings, in groups; `_modified` holds the time of each choice in the same groups. */
export interface AccountSettings {
  config: Record<string, unknown>;
  display: Record<string, unknown>;
  ui: Record<string, unknown>;
  security: Record<string, unknown>;
  themes: Record<string, unknown>;
  media: Record<string, unknown>;
  extension: Record<string, unknown>;
  onboard: Record<string, unknown>;
  kiosk: Record<string, unknown>;
  branding: Record<string, unknown>;
  quick_bar_origin: Record<string, unknown>;
  _modified: Record<string, Record<string, unknown>>;
}

export interface LoadAnswer extends Answer {
  hash: string;
  name: string;
  email: string;
  icon: string;
  layout: "user" | "public";
  /** The last event's `seq`: the cursor from which the page goes on. */
  sync: number;
  stack: StackMap;
  settings: AccountSettings;
  key_check: string;
  /** The check of the key before, while some items are still sealed with that one. */
  key_check_old?: string;
  ete_index: number;
  /** How far the account is on its way to or from encryption. */
  conversion?: Record<string, unknown> | null;
  /** Unix time in seconds. */
  created: number;
  login_count: number;
  /** The folder that a public collection begins with. */
  parent_id?: Num;
}

/** Why a load has opened nothing, and what the page can do about it. */
export interface LoadRefusal extends Answer {
  success?: "false";
  /** There is no such account or collection. */
  not_found?: "true";
  /** The hash of the account that this one has become. */
  moved_to?: string;
  /** The application path to open in its place. */
  forward_to?: string;
  /** The account's address has to be confirmed first. */
  confirm_email?: "true";
  email?: string;
  /** A public collection asks for a word. */
  password_required?: "true";
  /** Its author has switched a public collection off. */
  disabled?: "true";
  /** A public collection is for some people only. */
  access_restricted?: "true";
  /** Which rights may be asked for there. */
  request_read?: Flag;
  request_write?: Flag;
  /** Whoever asks has to log in first, or to have an account at all. */
  login_required?: Flag;
  account_required?: Flag;
}

/** What somebody may do in a public collection. Who may write may read; administrators may change how it presents itself. */
export type CollectionRole = "read" | "write" | "admin";

/** What a load brings of a public collection. Its name is the collection's title. */
export interface CollectionLoadAnswer extends LoadAnswer {
  layout: "public";
  web_feed_id: number;
  web_feed_description: string;
  web_feed_admin: Flag;
  web_feed_can_write: Flag;
  /** The collection has chosen its icon. */
  icon_custom: Flag;
  /** Whether the visitor may ask for the right to write. */
  request_write: Flag;
  /** The account with which the visitor is here, or null. */
  user: (AccountRow & { hash: string }) | null;
  viewer_javascript_bookmark_settings: Record<string, unknown> | null;
}

/** `success` says that the collection's author has the request now. */
export interface AccessRequestAnswer extends Answer {
  already_has_access?: "true";
  /** The visitor has to log in first, or to have an account at all. */
  login_required?: "true";
  account_required?: "true";
  /** The account that was named isn't signed in on this device any more. */
  choose_account?: "true";
  /** The collection takes no requests. */
  requests_closed?: "true";
  message?: string;
}

/** The collection behind a link, for the account that has the link. */
export interface LinkedCollection extends Answer {
  /** The published folder, whose children the tree begins with. */
  parent_stack?: number;
  stack?: StackMap;
  password_required?: "true";
}

/** A request that was refused has changed nothing. */
export interface Refused extends Answer {
  success: "false";
}

/** What the answer to every accepted write holds, whatever else is in it. */
export interface WriteAnswer extends Answer {
  success: "true";
  /** Every event after the posted cursor, the write's own included. Absent only when no cursor was posted. */
  updateSync?: SyncEvent[];
  /** The write's own event, when it caused exactly one. */
  sync_id?: number;
  /** The write's own events, when it caused several. */
  sync_ids?: number[];
}

/** Posted with every write. */
interface Write {
  sync?: Cursor;
}

/** Posted with every add. A repeated add with the same one is answered with the first one's items. */
interface Add extends Write {
  /** Random, at most 100 characters. */
  request_id?: string;
}

/** The new item as it is posted. On an encrypted account the texts are sealed. */
interface NewItem extends Add {
  parent_id: Num;
  /** The place in the folder, counted from 1; without one, or beyond the end, the item goes to the end. */
  order_id?: Num;
  /** "true" for a link, "false" for a folder. */
  is_url: Flag;
  /** Whether the texts are sealed. */
  is_ete?: Flag;
  /** The public collection that a link leads to, or "". */
  webfeed_source?: string;
  nickname: string;
  description?: string;
  tags?: string;
  notes?: string;
  /** The icon's bytes in Base64, without the head of a data address, or "". */
  faviconBase64?: string;
  faviconFormat?: IconFormat | "";
  /** A link's address, URI-encoded twice on top of the form's own encoding. A folder has none; its title may stand here. */
  value: string;
}

/** How picture formats are called in `faviconFormat`, in `file_type` and at the end of stored names. */
export const ICON_TYPES = {
  png: "image/png",
  jpg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  ico: "image/x-icon",
  svg: "image/svg+xml",
} as const;
export type IconFormat = keyof typeof ICON_TYPES;

/** The new item with all its fields, and what every write answers. */
export type AddedAnswer = WriteAnswer & StackRecord;

export interface AddedInFoldersAnswer extends WriteAnswer {
  /** The new folders, the outermost first; each holds the next one. */
  folders: StackRecord[];
  /** The new item in the last of them. */
  bookmark: StackRecord;
}

/** The fields of an item that `modify` changes. */
export const EDITABLE_FIELDS = [
  "nickname",
  "value",
  "description",
  "tags",
  "notes",
  "title",
  "keywords",
  "wordcloud",
  "phone",
  "email",
  "address",
] as const satisfies readonly (keyof StackRecord)[];
export type EditableField = (typeof EDITABLE_FIELDS)[number];

/**
 * The settings that are saved one at a time by the procedure of their name, with the group of the settings record where
 * each has its entry. Their events have the table "settings", the action "edit", the setting's name as `key` and its new
 * value as `value`; they name no item.
 */
export const SETTING_GROUPS = {
  language: "config",
  javascriptBookmarksEnabled: "config",
  javascriptPublicCollectionBookmarksEnabled: "config",
  /** Whether the lists stay in view while the page scrolls: 1 or 0. */
  sticky_toggle: "ui",
  /** The id of the item that opens with the account; 0 for none. */
  pinnedFolder: "ui",
} as const satisfies Record<string, Exclude<keyof AccountSettings, "_modified">>;
export type SettingName = keyof typeof SETTING_GROUPS;

interface SettingPost extends Write {
  value: Num;
}

export interface SiteDataAnswer extends WriteAnswer {
  /** One entry for each posted record. */
  stacks: SiteData[];
  /** The account has turned site data off: don't ask again before it is on. */
  proxy_disabled?: "true";
}

export interface SyncAnswer extends Answer {
  updateSync: SyncEvent[];
  /** Of a public collection, when it was asked for: how it looks by now. */
  settings?: Pick<AccountSettings, "display" | "themes">;
  /** What was loaded may no longer be shown. */
  refresh_required?: true;
  /** How far the links of the posted `proxy_watch` are. */
  proxy_progress?: (SiteDataProgress & { data?: SiteData })[];
}

/**
 * Where the server says, to a GET request with the device's session, which account to open: the one that was open there
 * last, or the only one that is signed in.
 */
export const AUTO_FORWARD_PATH = "/autoforward";
export interface AutoForwardAnswer {
  /** The account's hash, which is its path; absent when the user has to choose. */
  account?: string;
}

/** Below the server's address: the pictures of accounts by their `icon`. An item's `icon` is a path already. */
export const AVATAR_PATH = "/images/users/avatar/";

/** Below the server's address, and in the application too: public collections by their names of a-z, 0-9 and "-". */
export const COLLECTION_PATH = "/w/";

/** Where pages post their error reports, below the server's address: form-encoded, without a procedure name. */
export const CLIENT_ERROR_PATH = "/client-errors";

/** The fields of an error report. */
export interface ClientErrorPost {
  kind: string;
  message: string;
  script_origin: string;
  source: string;
  line: Num;
  column: Num;
  stack: string;
  app_version: string;
  build_medium: string;
  /** A JSON text. */
  startup_diagnostics?: string;
}

/** Carries the types of a procedure beside its one run-time fact. */
export interface Procedure<Post, Reply> {
  /** Changes nothing on the server: such a request may be dropped when its page is left, and waits for no other. */
  readonly reads: boolean;
  /** A procedure that writes only reads when this field is posted with this value. */
  readonly readsWith?: { readonly field: string; readonly value: string };
  /** Never set; they exist for the compiler. */
  readonly post?: Post;
  readonly answer?: Reply;
}

function reads<Post, Reply>(): Procedure<Post, Reply> {
  return { reads: true };
}

function writes<Post, Reply>(readsWith?: Procedure<Post, Reply>["readsWith"]): Procedure<Post, Reply> {
  return { reads: false, readsWith };
}

export const procedures = {
  register: writes<
    { name: string; email: string; pass: string; newsletter?: Num; stay_logged_in?: Num },
    SignedInAnswer | FormRefusal
  >(),
  login: writes<{ email: string; pass: string; stay_logged_in?: Num }, SignedInAnswer | FormRefusal>(),
  accounts_get: reads<Record<never, never>, Answer & { users: AccountRow[] }>(),
  account_switch: writes<{ email: string }, Answer & { hash?: string; message?: string }>(),
  /** Signs the account out on this device; it is the one that the posted address names. */
  logout: writes<Record<never, never>, Answer & { token?: string; message?: string }>(),

  /** Sends a code and a link, by which the account of this address can be opened. `request` is random. */
  email_login_send: writes<
    { email: string; request: string },
    /** How soon the next mail may go, in seconds. */
    (Answer & { success: "true"; resend_in: number }) | EmailLoginRefusal
  >(),
  /** Signs in with the code, or with the secret of the link. */
  email_login_verify: writes<
    { request: string; code?: string; link?: string; stayLoggedIn: "1" | "0" },
    SignedInAnswer | EmailLoginRefusal
  >(),

  extension_auth_status: reads<{ request: string }, ApprovalAnswer>(),
  /** Lets whoever made the request into the account of this address. */
  extension_auth_approve: writes<{ request: string; confirm: "1"; email: string }, ApprovalAnswer>(),
  /** Begins a login that is approved in a browser. `browser-login-proof.ts` tells how these texts belong together. */
  browser_auth_start: writes<{ request: string; challenge: string }, Answer & { message?: string }>(),
  /** Signs in once it is approved. */
  browser_auth_poll: writes<
    { request: string; verifier: string },
    SignedInAnswer | (SignInRefusal & { pending?: "true" })
  >(),

  load: reads<{ from_extension?: Num; modality?: string }, LoadAnswer | LoadRefusal>(),
  sync: reads<
    {
      sync: Cursor;
      ping?: boolean;
      from_focus?: Num;
      /** 1 asks for the display settings and the theme of a public collection as well. */
      public_theme?: Num;
      /** JSON: the ids of the text documents that are open. */
      document_watch?: string;
      /** JSON: a list of `stack_id` and `web_data_id`, at most 50, whose progress the answer tells. */
      proxy_watch?: string;
    },
    SyncAnswer
  >(),

  new: writes<NewItem, AddedAnswer | Refused>(),
  /** Adds a chain of folders, each in the one before, and the item in the last. `order_id` is the first folder's place. */
  new_with_folder: writes<
    NewItem & {
      /** JSON: the folders' titles, the outermost first. */
      folder_nicknames: string;
      /** The first of them. */
      folder_nickname?: string;
    },
    AddedInFoldersAnswer | Refused
  >(),
  modify: writes<
    Write & {
      stack_id: Num;
      name: EditableField;
      /** URI-encoded twice, on top of the form's own encoding. */
      value: string;
      /** "1" when page data is saved, not what somebody typed. */
      private_proxy?: Num;
      /** The generation of the key that sealed the value. */
      ete_index?: Num;
    },
    /** A changed address has site data of its own: its `web_data_id` belongs into the record. */
    (WriteAnswer & { web_data_id?: number }) | Refused
  >(),
  /** `order_id` is the final place, counted without the item where it stood; beyond the end is the end. */
  move: writes<Write & { stack_id: Num; parent_id: Num; order_id: Num }, WriteAnswer | Refused>(),
  /** Removes items, given by their ids with "," between them, and everything below them. */
  remove: writes<Write & { stack_id: string | number }, (WriteAnswer & { removed: number[] }) | Refused>(),
  /**
   * Gives items of one folder the places that `orders` names: "1:512,2:77" puts 512 first and 77 second. `saved` holds
   * the ids that have their place, with "," between them.
   */
  save_order: writes<Write & { orders: string }, (WriteAnswer & { saved: string }) | Refused>(),

  language: writes<SettingPost, WriteAnswer | Refused>(),
  javascriptBookmarksEnabled: writes<SettingPost, WriteAnswer | Refused>(),
  javascriptPublicCollectionBookmarksEnabled: writes<SettingPost, WriteAnswer | Refused>(),
  sticky_toggle: writes<SettingPost, WriteAnswer | Refused>(),
  pinnedFolder: writes<SettingPost, WriteAnswer | Refused>(),

  /** Reads the pages behind links, and unless told otherwise fills the items from them. */
  process_web: writes<
    Write & {
      /** JSON: a list of `stack_id`, `web_data_id` and, on an own account, `parent_id`. */
      buffer: string;
      proxy_source?: "background";
      /** Only suggest. */
      no_apply?: "1";
      /** Choose an icon for an item without one at once: "open" on the first fetch of a details view, then "retry". */
      selection?: "open" | "retry";
    },
    SiteDataAnswer | Refused
  >({ field: "no_apply", value: "1" }),
  /** Writes what was found in the page into the item, and closes the job. */
  apply_proxy_suggestion: writes<
    Write & {
      stack_id: Num;
      /** Of "title", "icon" and "description", with "," between them. */
      fields: string;
      /** Leave fields alone that have a value by now. */
      missing_only?: "1";
      expected_web_data_id?: Num;
      expected_value?: string;
    },
    /** The named fields as they are now, the title under `nickname`, and the new `parse_date`. */
    (WriteAnswer & { applied: Partial<StackRecord> }) | Refused
  >(),
  /** Closes the job: the user wants nothing more of what was found, or there is nothing more. */
  process_web_parsed: writes<Write & { stack_id: Num; private_proxy?: Num; ete_index?: Num }, WriteAnswer | Refused>(),
  /** Reads the pages behind links and gives items without an icon theirs. */
  prepare_proxy_icons: writes<
    Write & {
      /** JSON: ids, at most 50. */
      stack_ids: string;
      source: "background" | "import";
    },
    (WriteAnswer & { results: PreparedIcon[] }) | Refused
  >(),

  /** Stores an item's icon, posted as the file "file" of a multipart form: a picture, or its sealed text. */
  stack_icon: writes<
    Write & { stack_id: Num; file_type: string; private_proxy?: Num; ete_index?: Num },
    (WriteAnswer & { icon: string }) | Refused
  >(),
  /**
   * An item's icon: a sealed one as `text`; a plain one as the picture itself in place of this answer, which
   * `force_text` forbids; `icon` is "" when there is none.
   */
  get_icon: reads<
    { stack_id: Num; force_text?: Num; app_version?: string },
    (Answer & { success: "true"; text?: string; icon?: "" }) | Refused
  >(),
  /** The picture at an address, or the icon of the page there, as a data address of a PNG or JPEG picture. */
  proxy_icon: reads<{ url: string }, (Answer & { success: "true"; icon: string }) | Refused>(),
  /** Stores the account's picture, posted as the file "file" of a multipart form. */
  account_icon: writes<Write & { file_type: string }, (WriteAnswer & { icon: string }) | Refused>(),

  /** What an app has stored under the keys, which stand with "," between them. */
  app_data_get: reads<
    { app_key: string; data_keys: string },
    (Answer & { success: "true"; list: Record<string, unknown> }) | Refused
  >(),
  /** Stores an app's values, a JSON record. */
  app_data_set: writes<
    Write & { app_key: string; data: string },
    (WriteAnswer & { value: Record<string, unknown> }) | Refused
  >(),

  /** The collection behind a link of the account that is posted to. */
  web_feed_load: reads<{ name: string }, LinkedCollection>(),
  /** Enters a collection's password: of the one that is posted to, or of one behind a link, which then comes as `data`. */
  web_feed_password: writes<{ password: string; name?: string }, Answer & { data?: LinkedCollection }>(),
  /** Ends the kiosk mode of a collection. */
  web_feed_kiosk_unlock: reads<{ password: string }, Answer>(),
  web_feed_title: writes<Write & { value: string; web_feed_id?: Num }, Answer>(),
  web_feed_description: writes<Write & { value: string; web_feed_id?: Num }, Answer>(),
  /** Stores a collection's icon, posted as the file "file" of a multipart form. */
  web_feed_image: writes<Write & { file_type: string }, (Answer & { success: "true"; icon: string }) | Refused>(),
  /** Asks the owner of a collection for a right. `email` names one of the accounts that are signed in. */
  web_feed_request_access: writes<{ role: string; email?: string }, AccessRequestAnswer>(),
};

export type ProcedureName = keyof typeof procedures;
export type PostOf<Name extends ProcedureName> = NonNullable<(typeof procedures)[Name]["post"]>;
export type AnswerOf<Name extends ProcedureName> = NonNullable<(typeof procedures)[Name]["answer"]>;

/** Whether a request with this procedure and these fields only reads. Unknown procedures write. */
export function onlyReads(name: string, post: Readonly<Record<string, unknown>> = {}): boolean {
  if (!Object.hasOwn(procedures, name)) return false;
  const { reads, readsWith }: Procedure<unknown, unknown> = procedures[name as ProcedureName];
  return reads || (readsWith !== undefined && String(post[readsWith.field]) === readsWith.value);
}

/** Whether an answer's field says yes: the server writes the text, older answers hold a boolean. */
export function isYes(value: unknown): boolean {
  return value === true || value === "true";
}
