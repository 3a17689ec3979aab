/** Creates the parts of the sync engine for the account that is opened next. */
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

/**
 * Creates the `sync` group for the account that is loaded next. Screens with an account call this before loading it.
 */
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
  // This is the cursor of the previous account. Nothing is applied until the next one has been loaded.
  delete state.sync;

  const tree = new TreeKeeper(
    current,
    () => pings.schedule(),
    () => pings.notifyOtherWindows(),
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
    notifyAfter: (changes) => pings.notifyAfter(changes),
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
