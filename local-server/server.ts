/**
 * The account server as a function from requests to answers. `main.ts` puts it behind a port; tests call it directly.
 */
import { type Context, Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import { getCookie, setCookie } from "hono/cookie";
import { HEADERS } from "../src/server/headers.ts";
import { type Answer, CLIENT_ERROR_PATH } from "../src/server/procedures.ts";
import type { Database } from "./database.ts";
import { accountHashOf, isProcedure, runProcedure } from "./dispatcher.ts";
import { listErrorReports, storeErrorReport } from "./error-reports.ts";
import { type Fault, Faults } from "./faults.ts";
import { listPage } from "./lists.ts";
import { answerPreflight, isPageOrigin, ownOrigin, sharingHeaders } from "./origins.ts";
import { Outbox } from "./outbox.ts";
import { servePage } from "./pages.ts";
import { forgetOldDevices, isRemembered, openSession, type Session, TOKEN_LIFE } from "./sessions.ts";

export interface ServerOptions {
  database: Database;
  /** The folder of the built pages. */
  pages: string;
  /** Where mail is printed. */
  print?: (block: string) => void;
  /** The current time in milliseconds. */
  now?: () => number;
  /** Opens the address at which tests of whole applications switch faults on. */
  testing?: boolean;
}

/** What the port's listener knows of a request; there is none when the server is called directly. */
export interface Connection {
  incoming?: { socket: { destroy(): unknown } };
}

export interface AccountServer {
  fetch(request: Request, connection?: Connection): Promise<Response>;
  readonly outbox: Outbox;
  readonly faults: Faults;
}

/** Pictures, theme files and imported bookmarks are the largest posts. */
const MAX_POST_BYTES = 32 * 1024 * 1024;

/** Keeps the session of pages that can't protect a token themselves. */
const SESSION_COOKIE = "dovenix_session";

interface Environment {
  Bindings: Connection;
  /** `own` is the server's origin in this request's words, `origin` the page's, or "" for another program. */
  Variables: { own: string; origin: string };
}
type RequestContext = Context<Environment>;

/** Everything was done, but the answer gets lost on its way. */
class LostAnswer extends Error {}

function isNative(context: RequestContext): boolean {
  return context.req.header(HEADERS.nativeSession) === "1";
}

/** The session token that the request proves itself with, or "". */
function sentToken(context: RequestContext): string {
  if (isNative(context)) return context.req.header(HEADERS.session) ?? "";
  // Browsers send cookies along with whatever any page posts here.
  return context.var.origin === context.var.own ? (getCookie(context, SESSION_COOKIE) ?? "") : "";
}

function handOutToken(context: RequestContext, database: Database, { newToken, device }: Session): void {
  if (!newToken) return;
  if (isNative(context)) {
    context.header(HEADERS.session, newToken);
  } else if (context.var.origin === context.var.own) {
    // Without an age it ends with the browser.
    const maxAge = isRemembered(database, device) ? TOKEN_LIFE / 1000 : undefined;
    setCookie(context, SESSION_COOKIE, newToken, { httpOnly: true, sameSite: "Strict", path: "/", maxAge });
  }
}

/** The posted texts by field name, or nothing when the body is no form. */
async function readPost(request: Request): Promise<Record<string, string> | undefined> {
  let form: FormData;
  try {
    form = await request.formData();
  } catch {
    return undefined;
  }
  return Object.fromEntries([...form].filter((field): field is [string, string] => typeof field[1] === "string"));
}

export function createServer({
  database,
  pages,
  testing,
  print = console.log,
  now = Date.now,
}: ServerOptions): AccountServer {
  const outbox = new Outbox(database, print);
  const faults = new Faults();
  const app = new Hono<Environment>();
  forgetOldDevices(database, now());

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

  app.use(
    bodyLimit({
      maxSize: MAX_POST_BYTES,
      onError: (context) => context.json({ success: "false", error: "This is too large.", code: "too_large" }, 413),
    }),
  );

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

  app.get("*", (context) => servePage(pages, new URL(context.req.url).pathname, context.var.own));

  app.post(CLIENT_ERROR_PATH, async (context) => {
    const post = await readPost(context.req.raw);
    if (!post?.message) return context.json({ success: "false", error: "This is no error report." }, 400);
    storeErrorReport(database, post, now());
    return context.json({ success: "true" });
  });

  if (testing) {
    app.post("/test/faults", async (context) => {
      faults.set(...(await context.req.json<Fault[]>()));
      return context.json({ success: "true" });
    });
  }

  app.post("*", async (context) => {
    const post = await readPost(context.req.raw);
    const proc = post?.proc;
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
      return context.json({ success: "false", error: "The server refused this." } satisfies Answer);
    }

    const session = openSession(database, sentToken(context), now());
    const hash = accountHashOf(context.req.path);
    const answer = await runProcedure(proc, post, {
      database,
      outbox,
      now: now(),
      hash,
      session,
      native: isNative(context),
    });
    if (faults.take("lost", proc)) throw new LostAnswer("The answer was lost.");
    handOutToken(context, database, session);
    return context.json(answer);
  });

  app.onError((error, context) => {
    if (error instanceof LostAnswer) {
      context.env.incoming?.socket.destroy();
      throw error;
    }
    console.error(error);
    return context.json({ success: "false", error: "Something went wrong on the server.", code: "server_error" }, 500);
  });

  return { fetch: async (request, connection = {}) => app.fetch(request, connection), outbox, faults };
}
