import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { answers, leaveAccount, openAccount, SECOND, sent } from "../../server/requests/account-fixture.ts";
import { account, unsavedCount } from "../../server/state/index.ts";
import { answerNext, edited, startSyncTest } from "../../server/sync/sync-fixture.ts";
import { bookmarkImport, importRow } from "./index.ts";

installPagePlugins();

const row = importRow(bookmarkImport);
const file = (text: string) => new File([text], "bookmarks.html");
const LINKS = '<DL><DT><H3>Work</H3><DL><DT><A HREF="https://a.example/">A</A></DL><DT><A>Old</A></DL>';
const notice = () => document.querySelector("#hard_message")?.textContent;
const press = (label: string) =>
  vi.waitFor(() => {
    const button = [...document.querySelectorAll("button")].find((each) => each.textContent === label);
    button!.click();
  });
const batches = () => sent.filter(({ fields }) => fields["proc"] === "import_bookmarks");
const accept = () => {
  const counts = { accepted: 2, bookmarks_imported: 1, folders_imported: 1, chunk_iteration: 2, link_stack_ids: [] };
  const result = { parents: [0, 5], orders: [4, 2], level: 2, last_stack: 31, ...counts };
  return Response.json({ success: "true", result });
};

let page: HTMLElement;
let built: AbortController;

beforeEach(() => {
  startSyncTest();
  document.body.innerHTML = '<div class="page"><section class="settingsGroup"><h4>In</h4><div></div></section></div>';
  page = document.querySelector(".page")!;
  built = new AbortController();
  void row.mount(page.querySelector("section > div")!, built.signal);
});
afterEach(async () => {
  bookmarkImport.stopImport();
  leaveAccount();
  built.abort();
  indexedDB.deleteDatabase(`dovenix_kept_${"a".repeat(30)}_database`);
  vi.restoreAllMocks();
});

it("shows what was imported, and names what wasn't", async () => {
  answers.push(accept);
  const unsaved: number[] = [];
  bookmarkImport.follow(({ phase }) => phase === "running" && unsaved.push(unsavedCount()), built.signal);
  await bookmarkImport.startFileImport(file(LINKS));
  expect(page.className).toBe("page import-complete");
  // Leaving the page before the end asks for confirmation.
  expect([Math.min(...unsaved), unsavedCount()]).toEqual([1, 0]);
  // The focus returns to the button with which the file was selected.
  expect(document.activeElement).toBe(page.querySelector(".importFileButton"));
  expect(page.querySelector(".importResult")?.textContent).toBe("1 bookmark and 1 folder imported.");
  expect(page.querySelector(".importLeftOut")?.textContent).toBe("1 was left outOldIt has no address.");
  const [{ fields }] = batches() as [(typeof sent)[0]];
  expect(fields).toMatchObject({ sync: "", parents: "[0]", orders: "[3]", level: "1", last_stack: "0" });
  page.querySelector("section > div")!.dispatchEvent(new Event("activated"));
  expect(page.className).toBe("page no-import");
});

it("isn't reported as changes in other windows if the user returns before it is complete", async () => {
  answers.push(() => {
    void account.proc.sync.pingUpdate?.({ from_focus: true });
    return accept();
  });
  answerNext({ updateSync: [edited(11, 11, "New")] });
  await bookmarkImport.startFileImport(file(LINKS));
  expect(account.stack[1]![11]![0].nickname).toBe("New");
  expect(document.body.textContent).not.toContain("changed in another window");
});

it("asks before it is canceled, and only ends if the user confirms", async () => {
  answers.push(() => new Promise(() => {}));
  expect(await row.mayLeave!()).toBe(true);
  const end = bookmarkImport.startFileImport(file(LINKS));
  await vi.waitFor(() => expect(batches()).toHaveLength(1));
  const stays = row.mayLeave!();
  await press("Keep importing");
  expect([await stays, page.classList.contains("import-in-progress")]).toEqual([false, true]);
  const leaves = row.mayLeave!();
  await press("Stop");
  expect(await leaves).toBe(true);
  await end;
  expect([page.className, notice()]).toEqual(["page no-import", undefined]);
});

it("ends with its account, and doesn't affect the next one", async () => {
  answers.push(() => Promise.reject(new TypeError("No network")));
  answers.push(() => Promise.reject(new TypeError("No network")));
  const end = bookmarkImport.startFileImport(file(LINKS));
  await vi.waitFor(() => expect(batches()).toHaveLength(2), 3000);
  leaveAccount();
  openAccount(SECOND);
  await end;
  expect([page.className, notice()]).toEqual(["page no-import", undefined]);
  expect(batches().map(({ account }) => account)).toEqual(["a", "a"]);
});

it("shows how much of a file is already there before it continues", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  Object.assign(account, { loaded: true });
  const links = Array.from({ length: 40 }, (_, index) => `<A HREF="https://a.example/${index}">${index}</A>`);
  const text = `<DL>${links.join("")}</DL>`;
  const counts = { accepted: 30, bookmarks_imported: 30, folders_imported: 0, chunk_iteration: 30, link_stack_ids: [] };
  const result = { parents: [0], orders: [33], level: 1, last_stack: 60, ...counts };
  answers.push(() => Response.json({ success: "true", result }));
  answers.push(() => Response.json({ success: "true" }));
  answers.push(() => Response.json({ success: "false", error: "No" }));
  await bookmarkImport.startFileImport(file(text));
  expect(batches()).toHaveLength(2);
  const end = bookmarkImport.startFileImport(file(text));
  await vi.waitFor(() => expect(document.body.textContent).toContain("0 of 40 bookmarks"));
  expect(document.querySelector(".promptWindowInner .primary")?.textContent).toBe("Start over");
  bookmarkImport.stopImport();
  await end;
});

it("recognizes that an unanswered first batch has arrived, as soon as the whole account has loaded", async () => {
  answers.push(() => new Promise(() => {}));
  const first = bookmarkImport.startFileImport(file(LINKS));
  await vi.waitFor(() => expect(batches()).toHaveLength(1));
  bookmarkImport.stopImport();
  await first;
  // Imported items are shown immediately.
  await vi.waitFor(() => expect(sent.at(-1)!.fields["proc"]).toBe("sync"));

  const { stack } = account;
  Object.assign(account, { loaded: false, stack: { 0: stack[0] } });
  answers.push(accept, () => Response.json({ success: "true", updateSync: [] }));
  const second = bookmarkImport.startFileImport(file(LINKS));
  await vi.waitFor(() => expect(batches()).toHaveLength(2));
  Object.assign(account, { loaded: true, stack });
  await second;
  expect([page.className, batches().length]).toEqual(["page import-complete", 2]);
});

it("explains to the user why nothing can be imported", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  await bookmarkImport.startFileImport(file("Dear Anna,\nhow are you?\nYours, Ben"));
  expect([page.className, notice()]).toEqual(["page no-import", "Invalid file format"]);
  document.querySelector("#hard_message")!.textContent = "";
  await bookmarkImport.startFileImport(file("PK\x03\x04 and no archive"));
  expect(notice()).toBe("Invalid file format");
  answers.push(() => Response.json({ success: "false", error: "No" }));
  await bookmarkImport.startFileImport(file(LINKS));
  expect(notice()).toContain("The import was interrupted.");
  await expect(bookmarkImport.importBookmarkFile(file("hello"), () => {})).rejects.toThrow();
});
