/** For tests of the accounts page: shows it at an address, and answers what it posts. */
import "../../../core/styles/base.css";
import { vi } from "vitest";
import { installPagePlugins } from "../../../core/page-plugins/index.ts";
import { go, setInAppPath } from "../../../core/routing/router.ts";
import { translateHtml } from "../../../core/texts/translations.ts";
import styles from "../accounts.css?inline";
import markup from "../accounts.html?raw";
import { accounts } from "../accounts.ts";

installPagePlugins();

// What the sheet shows is also a matter of its styles.
document.head.append(Object.assign(document.createElement("style"), { textContent: styles }));

export const HASH = "abcde12345".repeat(3);

/** What the server answers to each procedure. */
export const server: Record<string, (post: Record<string, unknown>) => unknown> = {};

export const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
export const textOf = (selector: string) => document.querySelector(selector)?.textContent?.trim();
export const isShown = (selector: string) => find(selector).checkVisibility();

/** Leaves the screen that was shown, and forgets everything. */
export function resetPage(): void {
  document.body.dispatchEvent(new Event("unload"));
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  localStorage.clear();
  sessionStorage.clear();
  for (const name of Object.keys(server)) delete server[name];
}

/** Begins to show the screen; the accounts are those of the device. */
export async function showAccounts(names: string[] = [], path = "/accounts"): Promise<void> {
  server["accounts_get"] ??= () => ({ success: "true", users: names.map((name) => ({ name, email: name, icon: "" })) });
  go("memory");
  setInAppPath(path);
  document.body.innerHTML = translateHtml(markup);
  await accounts();
}

/** The same, until there is something to see. */
export async function openAccounts(names?: string[], path?: string): Promise<void> {
  await showAccounts(names, path);
  await vi.waitFor(() => {
    const sheet = document.querySelector(".entranceSheet");
    if (sheet?.ariaBusy) throw new Error("The sheet is busy.");
  });
}
