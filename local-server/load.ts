/** Opening an account and keeping in step with it. */
import { requireAccount } from "./accounts.ts";
import { type Handlers, RawAnswer } from "./call.ts";
import { loadCollection, syncCollection } from "./collection-visits.ts";
import { collectionNameOf } from "./collections.ts";
import { eventsAfter, lastSeq } from "./event-log.ts";
import { readSettings } from "./settings.ts";
import { siteDataProgress } from "./site-data.ts";
import { treeBytes } from "./tree.ts";

export const loadProcedures = {
  load(_post, call) {
    if (!call.hash) return loadCollection(call);
    const { database, hash, session } = call;
    // This gives no account away: its hash is 30 random characters, which nobody knows who wasn't given them.
    if (!database.one("SELECT 1 FROM account WHERE hash = ?", hash)) return { success: "false", not_found: "true" };
    const account = requireAccount(call);
    database.run(
      "UPDATE device SET opened = ? WHERE id = ? AND opened IS NOT ?",
      account.id,
      session.device,
      account.id,
    );
    const answer = JSON.stringify({
      success: "true",
      hash: account.hash,
      name: account.name,
      email: account.email,
      icon: account.icon,
      layout: "user",
      sync: lastSeq(database, account.id),
      settings: readSettings(database, account.id),
      key_check: account.key_check,
      ete_index: account.ete_index,
      created: Math.floor(account.created / 1000),
      login_count: account.login_count,
    });
    // The tree is JSON already, and may be large.
    const parts = [Buffer.from(`${answer.slice(0, -1)},"stack":`), treeBytes(database, account.id), Buffer.from("}")];
    return new RawAnswer(Buffer.concat(parts), "application/json");
  },

  async sync(post, call) {
    if (collectionNameOf(call.path)) return syncCollection(post, call);
    const account = requireAccount(call);
    const progress = post.proxy_watch ? await siteDataProgress(call, post.proxy_watch) : [];
    return {
      success: "true",
      updateSync: eventsAfter(call.database, account.id, Number(post.sync) || 0),
      ...(progress.length && { proxy_progress: progress }),
    };
  },
} satisfies Partial<Handlers>;
