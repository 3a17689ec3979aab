/** For tests of the accounts page: shows the page at an address, and records its requests. */
import "../../../core/styles/base.css";
import { vi } from "vitest";
import { installPagePlugins } from "../../../core/page-plugins/index.ts";
import { go, setInAppPath } from "../../../core/routing/router.ts";
import { translateHtml } from "../../../core/texts/translations.ts";
import styles from "../accounts.css?inline";
import markup from "../accounts.html?raw";
import { accounts } from "../accounts.ts";

installPagePlugins();

// The styles determine what is visible.
document.head.append(Object.assign(document.createElement("style"), { textContent: styles }));

export const HASH = "abcde12345".repeat(3);

/** The server's answer to each procedure */
export const server: Record<string, (post: Record<string, unknown>) => unknown> = {};

export const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
export const textOf = (selector: string) => document.querySelector(selector)?.textContent?.trim();
export const isShown = (selector: string) => find(selector).checkVisibility();

/** Leaves the current screen and resets everything. */
export function resetPage(): void {
  document.body.dispatchEvent(new Event("unload"));
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  localStorage.clear();
  sessionStorage.clear();
  for (const name of Object.keys(server)) delete server[name];
}

/** Starts showing the screen, with these accounts on the device. */
export async function showAccounts(names: string[] = [], path = "/accounts"): Promise<void> {
  server["accounts_get"] ??= () => ({ success: "true", users: names.map((name) => ({ name, email: name, icon: "" })) });
  go("memory");
  setInAppPath(path);
  document.body.innerHTML = translateHtml(markup);
  await accounts();
}

/** Does the same as `showAccounts`, and waits until the page is ready. */
export async function openAccounts(names?: string[], path?: string): Promise<void> {
  await showAccounts(names, path);
  await vi.waitFor(() => {
    const sheet = document.querySelector(".entranceSheet");
    if (sheet?.ariaBusy) throw new Error("The sheet is busy.");
  });
}
