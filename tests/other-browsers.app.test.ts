/** Tests the pages that people open in a browser of their own. */
import { expect, it, onTestFinished } from "vitest";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { OTHER_BROWSERS } from "./other-browsers.ts";
import { startScratchServer } from "./scratch-server.ts";

for (const { name, isInstalled, startBrowser } of OTHER_BROWSERS) {
  // Skipped, not failed, where the browser's programs don't exist.
  it.skipIf(!isInstalled)(`shows the login, an account and a public collection in ${name}`, async () => {
    const { address, close, folder } = await startScratchServer({ DOVENIX_SEED: "30", DOVENIX_TEST: "1" });
    // Registered before the browser starts, so that the server is closed even if that start fails.
    onTestFinished(close);
    const { open, run } = await startBrowser(folder);
    const countRows = async () => Number(await run("return document.querySelectorAll('#menuStack .menuItem').length"));

    await open(address);
    // While the field doesn't exist yet, the script returns no boolean, and polling goes on.
    await expect.poll(() => run("return document.querySelector('#loginEmail')?.checkVisibility()")).toBe(true);
    // `querySelectorAll` answers in document order, not in the order of the selectors, so the
    // email field has to come first in the page. `requestSubmit` fires the submit event, which
    // `submit` would skip.
    await run(`
      const [email, pass] = document.querySelectorAll("#loginEmail, #loginPassword");
      email.value = "${SEED_ACCOUNT.email}";
      pass.value = "${SEED_ACCOUNT.pass}";
      pass.form.requestSubmit();
    `);
    await expect.poll(countRows).toBeGreaterThan(0);
    const count = await countRows();
    await run("document.querySelector('#menuStack .menuItem').click()");
    await expect.poll(countRows).toBeGreaterThan(count);

    await open(`${address}/w/travel`);
    await expect.poll(countRows).toBeGreaterThan(0);
    // Asked last, so that the list covers the login, the account and the public collection.
    const reports = await fetch(`${address}/reports`, { headers: { accept: "application/json" } });
    expect(await reports.json()).toEqual([]);
  });
}
