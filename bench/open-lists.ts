/** Measures whether lists remain smooth while they apply changes from other windows. */
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { startWindows } from "../tests/sync/windows.ts";
import { longestTaskOf } from "./lists.ts";

const ROUNDS = 5;
const CHANGES = 100;

/** Runs in the other window. Changes the contents of the first folder and of the first folder in it. */
async function changeFolders(count: number): Promise<void> {
  const { edit, move, state } = window.client;
  // Reads the state anew on every call, so positions take the preceding edits, moves and additions
  // into account.
  const inOrder = (folder: number) =>
    Object.values(state.stack[folder]!)
      .map((entry) => entry[0])
      .sort((one, other) => one.order_id - other.order_id);
  // The first entry of the root and the first entry in it have to be folders. The page being
  // measured opens the same two.
  const outer = inOrder(0)[0]!.stack_id;
  const folders = [outer, inOrder(outer)[0]!.stack_id];
  for (let index = 0; index < count; index++) {
    const folder = folders[index % 2]!;
    // Picks positions 8 to 19, so each folder needs at least 20 entries. Even rounds change the
    // outer folder and odd ones the inner.
    const record = inOrder(folder)[8 + (index % 12)]!;
    // A hundred rounds make 34 new titles, 33 moves and 33 additions. Each is awaited before the
    // next position is looked up.
    if (index % 3 === 0) await edit(record, "nickname", `Title ${index}`);
    else if (index % 3 === 1) await move({ stack_id: record.stack_id, parent_id: folder, order_id: 7 });
    else await state.addBookmark(`https://example.org/${index}`, folder, { orderId: 6 });
  }
}

export async function measure(): Promise<Figure[]> {
  const windows = await startWindows({ DOVENIX_SEED: "10000" });
  try {
    const other = await windows.open();
    const { email, pass } = SEED_ACCOUNT;
    const hash = await other.evaluate(
      async ([email, pass]) => {
        const hash = await window.client.signIn(email, false, pass);
        await window.client.open(hash);
        return hash;
      },
      [email, pass] as const,
    );
    // On another device, because windows on the same device would tell each other about every change.
    const storageState = await other.context().storageState();
    // A page opened directly from the browser gets a context of its own. The copied storage keeps
    // it signed in.
    const lists = await other.context().browser()!.newPage({ storageState });
    await lists.goto(`${windows.address}/${hash}`);
    // The click in the first panel opens the second, whose first entry then opens the third.
    for (const panel of [0, 1]) {
      await lists.locator("#menuStack > .menuList").nth(panel).locator(".menuItem").first().click();
    }
    await lists.locator("#menuStack > .menuList").nth(2).locator(".menuItem").first().waitFor();

    const longest: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await other.evaluate(changeFolders, CHANGES);
      // The listener is added before the focus event is sent, so the change event can't be missed.
      // The final frame brings the painting of the changed rows into the measured time.
      const script = `
        const told = new Promise((done) => window.addEventListener("dovenix-bookmark-tree-change", done, { once: true }));
        window.dispatchEvent(new Event("focus"));
        await told;
        await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));`;
      longest.push(await longestTaskOf(lists.context().browser()!, lists, script));
    }
    return [{ name: "a hundred changes of others in open folders: longest task", value: median(longest), unit: "ms" }];
  } finally {
    await windows.close();
  }
}
