/** Puts the parts of the sync engine together for the account that opens next. */
import { locateStackItem } from "../../../shared/bookmarks/index.ts";
import { AppState, canServerReadPages, type SyncEngine } from "../state/index.ts";
import { AccountSession } from "./account-session.ts";
import { Pings } from "./pings.ts";
import { installSettingSaves } from "./post-setting.ts";
import { removeItems } from "./removals.ts";
import { TreeKeeper } from "./tree-keeper.ts";
import { WebDataWatchQueue } from "./web-data-watch-queue.ts";

let session: AccountSession | undefined;
let endsWithAccount = false;

/** Makes the `sync` namespace for the account that loads next. A screen with an account does so before it loads. */
export function installSyncEngine(): void {
  const state = AppState.bookmarks;
  if (!endsWithAccount) {
    endsWithAccount = true;
    state.setUnloading!(() => session?.end());
    installSettingSaves();
  }
  session?.end();
  const current = new AccountSession();
  session = current;
  // It belongs to the account that was left; nothing is applied before the next one has loaded.
  delete state.sync;

  const tree = new TreeKeeper(
    current,
    () => pings.schedule(),
    () => pings.tellOtherWindows(),
  );
  const watched = new WebDataWatchQueue({
    current(stackId) {
      if (!current.isOpen || !canServerReadPages()) return undefined;
      return locateStackItem(state.stack ?? {}, stackId)?.item;
    },
    async apply(record, progress, isCurrent) {
      await state.stackMenu?.applyProxySyncResult?.(record, progress, isCurrent);
    },
  });
  current.left.addEventListener("abort", () => watched.clear());
  const pings: Pings = new Pings(current, tree, watched);

  const engine: SyncEngine = {
    init: () => pings.start(),
    pingUpdate: (options) => pings.send(options),
    get: () => state.sync,
    generalUpdate: (answer, fromPing, fromFocus) => tree.take(answer, { fromPing, fromFocus }),
    settled: () => tree.settled(),
    tellAfter: (changes) => pings.tellAfter(changes),
    beforeSave: () => tree.beforeSave(),
    watchProxy: (record, progress) => current.isOpen && !state.key_check && watched.watch(record, progress),
    beginMove: (moves) => tree.begin(moves),
    finishMove: (answer, ticket) => tree.finish(answer, ticket),
    failMove: (ticket) => tree.fail(ticket),
    removeItems: (ids, options) => removeItems(tree, ids, options),
    recover: () => tree.recover(),
  };
  state.proc!.sync = engine;
}
