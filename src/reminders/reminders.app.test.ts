/**
 * A reminder in the application and in a browser: shown as a notification, snoozed in one of them, and removed from the
 * other
 */
import { chromium, type Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
import { browserOptions } from "../../tests/browser.ts";
import { openAccount } from "../../tests/open-account.ts";

const shots = process.env["SHOTS"];
const shoot = async (page: Page, name: string) => {
  if (!shots) return;
  await page.waitForTimeout(600);
  await page.screenshot({ path: `${shots}/${name}.png` });
};

const ALERT = ".bookmarkReminderDialog";

/** Signs in through the accounts page, in a German browser. */
async function openBrowser(address: string, email: string, name: string, hash: string): Promise<Page> {
  const browser = await chromium.launch(browserOptions());
  onTestFinished(() => browser.close());
  const context = await browser.newContext({ locale: "de-DE" });
  await context.grantPermissions(["notifications"], { origin: address });
  const page = await context.newPage();
  await page.goto(`${address}/accounts`);
  await page.evaluate(
    async ([email, pass]) => {
      const body = new URLSearchParams({ proc: "login", email: email!, pass: pass! });
      await fetch("/accounts", { method: "POST", body });
    },
    [email, `${name}'s password`],
  );
  await page.goto(`${address}/${hash}`);
  return page;
}

it("reminds the user of a bookmark wherever the account is open", async () => {
  const { application, email, hash, name, page } = await openAccount();
  const { control } = application;
  const input = page.locator("#menuStack input.new").first();
  await input.fill("https://flat.example/altbau");
  await input.press("Enter");
  await page.locator("#menuStack .menuItem", { hasText: "flat" }).first().click();
  await page.locator(".stackReminderButtonIcon").click();
  await page.fill(".reminderDialog textarea", "Nach dem Keller fragen und einem Platz für zwei Räder.");
  await page.click(".reminderDialog [data-mode=date]");
  await page.click(".reminderDialog [data-delta='-5min']");
  // The user has switched to another program.
  await control.blurWindows();
  await page.click(".reminderSet");
  await page.locator(ALERT).waitFor();
  expect(await control.notifications()).toEqual([
    { title: "Bookmark Reminder", body: expect.stringMatching(/^Reminder: Flat/) },
  ]);
  await control.clickNotification();
  expect(await application.window()).toMatchObject({ visible: true, focused: true });

  const browser = await openBrowser(application.serverAddress, email, name, hash);
  await browser.locator(`${ALERT} .reminderNote`, { hasText: "Keller" }).waitFor();
  await shoot(browser, "alert-de");
  // Keys don't answer an alert that has just appeared.
  await browser.keyboard.press("Space");
  await browser.keyboard.press("Enter");
  await browser.locator(".reminderSnooze button").nth(4).click();
  await expect.poll(() => browser.locator(ALERT).count()).toBe(0);
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await expect.poll(() => page.locator(ALERT).count(), { timeout: 10_000 }).toBe(0);
  await page.getByText("Reminder in 3h").waitFor();
  await shoot(page, "countdown");

  await browser.locator("#menuStack .menuItem").first().click();
  await browser.locator(".linkDetails button:visible", { hasText: "Abbrechen" }).first().click();
  await browser.locator(".promptButtons .submit").click();
  await browser.getByText("Erinnerung in").waitFor({ state: "hidden" });
  // From here on, only the keyboard is used.
  const press = async (...keys: string[]) => {
    for (const key of keys) await browser.keyboard.press(key);
  };
  await browser.locator("a:has(.stackReminderButtonIcon)").focus();
  await press("Enter");
  await browser.locator(".reminderDialog [data-mode=date]").focus();
  await press("Enter");
  await browser.locator("dovenix-reminder-calendar").waitFor();
  await press("Tab", "Tab", "Tab", "ArrowDown", "ArrowRight", "Enter");
  await press("Tab", "Tab");
  await browser.keyboard.type("9:30");
  await press("Enter");
  await shoot(browser, "keyboard-de");
  // Before the choice, the calendar shows the day in five minutes, which may be tomorrow.
  const day = new Date(Date.now() + 5 * 60_000);
  day.setDate(day.getDate() + 8);
  const date = `${day.getDate()}.${day.getMonth() + 1}.${day.getFullYear()}`;
  const fields = browser.locator(".reminderDialog .reminderDateField, .reminderDialog .reminderTimeField");
  expect(await fields.evaluateAll((all) => all.map((field) => (field as HTMLInputElement).value))).toEqual([
    date,
    "09:30",
  ]);
  await press("Enter");
  await browser.getByText("Erinnerung in").waitFor();
}, 120_000);

it("notifies a browser without an open page, and opens the alert from there", async () => {
  const { application, email, hash, name, page } = await openAccount();
  const input = page.locator("#menuStack input.new").first();
  await input.fill("https://flat.example/altbau");
  await input.press("Enter");
  await page.locator("#menuStack .menuItem").first().waitFor();
  const browser = await openBrowser(application.serverAddress, email, name, hash);
  const row = browser.locator("#menuStack .menuItem").first();
  const stackId = Number(await row.getAttribute("stack_id"));
  const context = browser.context();
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent("serviceworker"));
  const debug = await context.newCDPSession(browser);
  const registered = new Promise<string>((resolve) =>
    debug.on("ServiceWorker.workerRegistrationUpdated", ({ registrations }) => {
      if (registrations[0]) resolve(registrations[0].registrationId);
    }),
  );
  await debug.send("ServiceWorker.enable");
  const registrationId = await registered;
  await browser.goto("about:blank");
  const deepLink = `${application.serverAddress}/${hash}#task/r/${stackId}/1767225600/1767222000`;
  const data = JSON.stringify({ type: "reminder", stack_id: stackId, label: "Altbau", deepLink });
  const shown = async () => {
    // A page that has just been left counts as open for a moment, and would show the alert itself.
    await debug.send("ServiceWorker.deliverPushMessage", { origin: application.serverAddress, registrationId, data });
    return worker.evaluate(async () => {
      const { registration } = globalThis as unknown as { registration: ServiceWorkerRegistration };
      return (await registration.getNotifications()).map(({ body, title }) => `${title}: ${body}`);
    });
  };
  await expect.poll(shown).toEqual(["Lesezeichen-Erinnerung: Erinnerung: Altbau"]);

  // Once it has loaded its reminders, the page handles clicks on notifications.
  const knowsReminders = browser.waitForResponse((answer) => /reminder_list/.test(answer.request().postData() ?? ""));
  await browser.goto(`${application.serverAddress}/${hash}`);
  await (await knowsReminders).finished();
  await worker.evaluate(async () => {
    const scope = globalThis as unknown as {
      registration: ServiceWorkerRegistration;
      NotificationEvent: new (name: string, options: object) => Event;
    };
    const [notification] = await scope.registration.getNotifications();
    dispatchEvent(new scope.NotificationEvent("notificationclick", { notification }));
  });
  await browser.locator(ALERT, { hasText: "1 Stunde" }).waitFor();
  expect(new URL(browser.url()).hash).toBe("");
});
