/**
 * The account server as a function from requests to answers. `main.ts` connects it to a port; tests call it directly.
 */
import { type Context, Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import { getCookie, setCookie } from "hono/cookie";
import {
  type Answer,
  AUTO_FORWARD_PATH,
  type AutoForwardAnswer,
  AVATAR_PATH,
  CLIENT_ERROR_PATH,
  HEADERS,
} from "../../shared/protocol/index.ts";
import {
  accountToOpen,
  forgetOldDevices,
  isRemembered,
  networkOf,
  openSession,
  Passwords,
  type Session,
  signedInAccounts,
  TOKEN_LIFE,
} from "../access/index.ts";
import { approvalProcedureAt, finishRemovals, recoveryProcedureAt } from "../accounts/index.ts";
import { PHOTO_PATH, servePhoto } from "../backgrounds/index.ts";
import { Outbox, RawAnswer } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { eraseDeletedPlainText } from "../encryption/index.ts";
import { renewOldPictures } from "../items/index.ts";
import { ICON_PATH, servePicture } from "../pictures/index.ts";
import { type AddressCheck, SiteReader } from "../site-data/index.ts";
import { Dispatcher, isProcedure } from "./dispatcher.ts";
import { listErrorReports, storeErrorReport } from "./error-reports.ts";
import { type Fault, Faults } from "./faults.ts";
import { listPage } from "./lists.ts";
import { answerPreflight, isPageOrigin, ownOrigin, sharingHeaders } from "./origins.ts";
import { servePage } from "./pages.ts";
import { readPost, withLimitedBody } from "./posts.ts";
import { signedOutAnswer } from "./rights.ts";

export interface ServerOptions {
  database: Database;
  /** The folder of the built pages */
  pages: string;
  /** Prints sent e-mails. */
  print?: (block: string) => void;
  /** Receives lines for developers, for example about slow calls. */
  report?: (line: string) => void;
  /** The current time in milliseconds */
  now?: () => number;
  /** Enables the address at which tests switch on faults. */
  testing?: boolean;
  /** Shows mail and error reports to everybody who can reach the server, including codes and links for signing in. */
  lists?: boolean;
  /** How passwords are hashed; tests use a faster way. */
  passwords?: Passwords;
  /** The file with the releases of the application */
  releases?: string;
  /** The file with new features, which are announced once */
  newFeatures?: string;
  /** Which IP addresses may be contacted for site data; only public ones by default */
  mayRead?: AddressCheck;
}

/** Data of the connection; missing when the server is called directly */
export interface Connection {
  incoming?: { socket: { destroy(): unknown; remoteAddress?: string } };
}

export interface AccountServer {
  fetch(request: Request, connection?: Connection): Promise<Response>;
  /** Stops background work. The database stays open. */
  close(): void;
  readonly outbox: Outbox;
  readonly faults: Faults;
}

/** The largest requests contain pictures, theme files or imported bookmarks. */
const MAX_POST_BYTES = 32 * 1024 * 1024;
/**
 * The maximum size of all simultaneous requests of an account. Otherwise a few dozen long ones could block everyone
 * else.
 */
const MAX_BYTES_UNDER_WAY = 4 * MAX_POST_BYTES;
/** Anyone can send error reports. Pages keep theirs short. */
const MAX_REPORT_BYTES = 16 * 1024;
/** If no account is signed in, pages only send short forms. */
const MAX_STRANGERS_BYTES = 64 * 1024;

/** The cookie with the session of pages that can't store a token securely */
const SESSION_COOKIE = "dovenix_session";

interface Environment {
  Bindings: Connection;
  /** `own` is the server's origin as used in this request, `origin` that of the page, or "" for other programs. */
  Variables: { own: string; origin: string; session: Session };
}
type RequestContext = Context<Environment>;

/** The request was processed, but a test makes its answer get lost. */
class LostAnswer extends Error {}

function isNative(context: RequestContext): boolean {
  return context.req.header(HEADERS.nativeSession) === "1";
}

/** The session token of the request, or "" */
function sentToken(context: RequestContext): string {
  if (isNative(context)) return context.req.header(HEADERS.session) ?? "";
  // Browsers also send cookies with requests of other sites. Requests to the page's own origin contain no origin if
  // they only read; other sites can send such requests, too, but can't read the answers.
  const isOwn = context.var.origin === context.var.own || (context.req.method === "GET" && !context.var.origin);
  return isOwn ? (getCookie(context, SESSION_COOKIE) ?? "") : "";
}

function sendToken(context: RequestContext, database: Database, { newToken, device }: Session): void {
  if (!newToken) return;
  if (isNative(context)) {
    context.header(HEADERS.session, newToken);
  } else if (context.var.origin === context.var.own) {
    // Without an age, the cookie is deleted when the browser closes.
    const maxAge = isRemembered(database, device) ? TOKEN_LIFE / 1000 : undefined;
    setCookie(context, SESSION_COOKIE, newToken, { httpOnly: true, sameSite: "Strict", path: "/", maxAge });
  }
}

export function createServer({
  database,
  pages,
  testing,
  lists,
  passwords = new Passwords(),
  releases = "",
  newFeatures = "",
  mayRead,
  print = console.log,
  report = console.warn,
  now = Date.now,
}: ServerOptions): AccountServer {
  const sites = new SiteReader(database, now, mayRead);
  const outbox = new Outbox(database, print);
  const faults = new Faults();
  const dispatcher = new Dispatcher(sites, report, releases, newFeatures);
  const app = new Hono<Environment>();
  forgetOldDevices(database, now());
  renewOldPictures(database, now()).catch(console.error);
  void eraseDeletedPlainText(database);
  void finishRemovals(database);

  app.use(async (context, next) => {
    const own = ownOrigin(context.req.raw);
    if (!own) return context.text("This server answers only under the address of its own machine.", 421);
    const origin = context.req.header("origin") ?? "";
    if (origin && !isPageOrigin(origin, own)) {
      return context.json(
        { success: "false", error: "Pages of this origin have no access.", code: "foreign_origin" },
        403,
      );
    }
    context.set("own", own);
    context.set("origin", origin);
    if (context.req.method === "OPTIONS") context.res = answerPreflight(context.req.raw);
    else await next();
    const { headers } = context.res;
    headers.set("X-Content-Type-Options", "nosniff");
    headers.append("Vary", "Origin");
    if (!headers.has("Cache-Control")) headers.set("Cache-Control", "no-store");
    if (origin) for (const [name, value] of Object.entries(sharingHeaders(origin))) headers.set(name, value);
    return undefined;
  });

  const takeAtMost = (maxSize: number) =>
    bodyLimit({
      maxSize,
      onError: (context) =>
        context.json({ success: "false", error: "[[This is too large. =tlg4b6]]", code: "too_large" }, 413),
    });
  // Pages always send the length of a request. Others would have to be read to find it out.
  app.use(async (context, next) => {
    if (context.req.header("transfer-encoding")) return context.text("This request lacks its length.", 411);
    return next();
  });
  app.use(CLIENT_ERROR_PATH, takeAtMost(MAX_REPORT_BYTES));
  app.use(takeAtMost(MAX_POST_BYTES));

  app.on("GET", ["/outbox", "/reports"], (context, next) => (lists ? next() : context.notFound()));

  app.get("/outbox", (context) => {
    const mails = outbox.list();
    if (context.req.header("accept") === "application/json") return context.json(mails);
    return listPage(
      "Outbox",
      mails.map(({ to, subject, text, sent }) => ({ time: sent, title: `${subject} (to ${to})`, text })),
    );
  });

  app.get("/reports", (context) => {
    const reports = listErrorReports(database);
    if (context.req.header("accept") === "application/json") return context.json(reports);
    return listPage(
      "Error reports",
      reports.map(({ received, message = "", ...rest }) => ({
        time: received,
        title: message,
        text: Object.entries(rest)
          .map(([field, value]) => `${field}: ${value}`)
          .join("\n"),
      })),
    );
  });

  for (const path of [ICON_PATH, AVATAR_PATH]) {
    app.get(`${path}:name`, (context) => servePicture(database, context.req.param("name") ?? ""));
  }

  app.get(`${PHOTO_PATH}:name`, (context) => servePhoto(context.req.param("name") ?? ""));

  app.get(AUTO_FORWARD_PATH, (context) => {
    const session = openSession(database, sentToken(context), now());
    sendToken(context, database, session);
    const account = accountToOpen({ database, session, now: now() });
    return context.json({ account: account?.hash } satisfies AutoForwardAnswer);
  });

  app.get("*", (context) => servePage(pages, new URL(context.req.url).pathname, context.var.own));

  app.post(CLIENT_ERROR_PATH, async (context) => {
    const fields = (await readPost(context.req))?.fields;
    if (!fields?.message) return context.json({ success: "false", error: "This is no error report." }, 400);
    storeErrorReport(database, fields, now());
    return context.json({ success: "true" });
  });

  if (testing) {
    app.post("/test/faults", async (context) => {
      faults.set(...(await context.req.json<Fault[]>()));
      return context.json({ success: "true" });
    });
  }

  /** The total size of the requests under way, by account id */
  const underWay = new Map<number, number>();
  app.post("*", async (context, next) => {
    const session = openSession(database, sentToken(context), now());
    context.set("session", session);
    const [account] = signedInAccounts({ database, session, now: now() });
    if (account) {
      const length = Number(context.req.header("content-length") ?? 0);
      const others = () => underWay.get(account.id) ?? 0;
      if (others() + length > MAX_BYTES_UNDER_WAY)
        return context.text("This account is sending too much data at once.", 503);
      underWay.set(account.id, others() + length);
      try {
        return await next();
      } finally {
        underWay.set(account.id, others() - length);
      }
    }
    const short = await withLimitedBody(context.req.raw, MAX_STRANGERS_BYTES);
    if (short) {
      context.req.raw = short;
      return next();
    }
    // The session may just have expired, so the page keeps what it wanted to save.
    const answer = signedOutAnswer({ database, path: context.req.path, session });
    return context.json({ success: "false", ...answer } satisfies Answer);
  });

  app.post("*", async (context) => {
    const post = await readPost(context.req);
    const { path } = context.req;
    const proc = approvalProcedureAt(path) ?? recoveryProcedureAt(path) ?? post?.fields.proc;
    if (!post || !isProcedure(proc)) {
      return context.json({ success: "false", error: "There is no such procedure.", code: "unknown_procedure" }, 400);
    }

    const delay = faults.take("delay", proc)?.delay;
    if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
    if (faults.take("maintenance", proc)) return context.json({ code: "maintenance" }, 503);
    if (faults.take("rotation", proc)) {
      return context.json({ code: "session_rotation_retry" }, 503, { [HEADERS.sessionRetry]: "1" });
    }
    if (faults.take("outdated", proc)) return context.json({ code: "client_update_required" }, 409);
    if (faults.take("refusal", proc)) {
      return context.json({ success: "false", error: "[[The server refused this change. =rfs2m5]]" } satisfies Answer);
    }

    const { session } = context.var;
    const answer = await dispatcher.run(proc, post, {
      database,
      outbox,
      passwords,
      now: now(),
      address: context.var.own,
      path,
      network: networkOf(context.env.incoming?.socket.remoteAddress),
      session,
      native: isNative(context),
    });
    if (faults.take("lost", proc)) throw new LostAnswer("The answer was lost.");
    sendToken(context, database, session);
    if (answer instanceof RawAnswer) return context.body(answer.body, 200, { "Content-Type": answer.type });
    return context.json(answer);
  });

  app.onError((error, context) => {
    if (error instanceof LostAnswer) {
      context.env.incoming?.socket.destroy();
      throw error;
    }
    // When the server stops, it aborts what requests are waiting for.
    if (error.name !== "AbortError") console.error(error);
    return context.json(
      {
        success: "false",
        error: "[[Something went wrong on the server. Please try again. =sve8h3]]",
        code: "server_error",
      },
      500,
    );
  });

  return {
    fetch: async (request, connection = {}) => app.fetch(request, connection),
    close: () => sites.close(),
    outbox,
    faults,
  };
}
