/** Keeps track of the open folder and search in each manager, for a player in another window that plays from there. */
import type { WebContents } from "electron";
import type { ManagerMediaFolder, ManagerMediaSearch } from "../../shared/desktop/index.ts";
import { sendToPage } from "../pages/index.ts";
import { onDocumentEnd } from "./follow-page.ts";
import { type MediaOwner, readScope } from "./media-owner.ts";

export interface ManagerPlaces {
  setFolder(page: WebContents, sent: unknown): void;
  setSearch(page: WebContents, sent: unknown): void;
  /** Call this when another page has started playing, or none is playing anymore. */
  ownerChanged(): void;
  /** Returns the folder that is open in another manager of the same account. Only for the page that is playing. */
  readFolder(page: WebContents): string | null;
}

export function createManagerPlaces(owner: MediaOwner): ManagerPlaces {
  const folders = new Map<WebContents, ManagerMediaFolder>();
  const searches = new Map<WebContents, ManagerMediaSearch>();
  /** The page that was last told about a search, and the search */
  let informed: { page: WebContents | undefined; search: string } = { page: undefined, search: "null" };
  const followed = new WeakSet<WebContents>();

  const newest = <Place extends { scope: string }>(places: Map<WebContents, Place>): Place | null => {
    const { page, scope } = owner.current ?? {};
    const others = [...places].reverse().find(([each, place]) => each !== page && place.scope === scope);
    return others?.[1] ?? null;
  };

  /** Tells the playing page about searches in other managers, and clears them in the page that has stopped playing. */
  const publish = () => {
    const page = owner.current?.page;
    const search = page ? newest(searches) : null;
    const text = JSON.stringify(search);
    if (page === informed.page && text === informed.search) return;
    if (informed.page && informed.page !== page && informed.search !== "null")
      sendToPage(informed.page, "onManagerMediaSearch", null);
    if (page && (page === informed.page || search)) sendToPage(page, "onManagerMediaSearch", search);
    informed = { page, search: text };
  };
  /** Stores the latest value of a page at the end of the map. Null removes it. */
  const remember = <Place>(places: Map<WebContents, Place>, page: WebContents, place: Place | null) => {
    if (!followed.has(page)) {
      followed.add(page);
      onDocumentEnd(page, () => {
        folders.delete(page);
        searches.delete(page);
        publish();
      });
    }
    places.delete(page);
    if (place !== null) places.set(page, place);
  };

  return {
    ownerChanged: publish,
    setFolder(page, sent) {
      const { id, scope } = (sent ?? {}) as Record<string, unknown>;
      const known = readScope(scope);
      if (sent === null) remember(folders, page, null);
      else if (known !== undefined && /^\d{1,11}$/.test(String(id))) {
        remember(folders, page, { scope: known, id: String(id) });
      }
    },
    setSearch(page, sent) {
      const { query, scope } = (sent ?? {}) as Record<string, unknown>;
      const known = readScope(scope);
      if (known === undefined || (query !== null && typeof query !== "string")) return;
      remember(searches, page, query ? { scope: known, query } : null);
      publish();
    },
    readFolder: (page) => (owner.owns(page) ? (newest(folders)?.id ?? null) : null),
  };
}
