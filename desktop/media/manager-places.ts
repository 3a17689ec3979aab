/** Where people are in their managers, for the player of another window that plays from there. */
import type { WebContents } from "electron";
import type { ManagerMediaFolder, ManagerMediaSearch } from "../../shared/desktop/index.ts";
import { tellPage } from "../pages/index.ts";
import { type MediaOwner, readScope } from "./media-owner.ts";

export interface ManagerPlaces {
  setFolder(page: WebContents, sent: unknown): void;
  setSearch(page: WebContents, sent: unknown): void;
  /** The folder that another manager of the owner's account has open. Only the owner asks. */
  readFolder(page: WebContents): string | null;
}

/** Remembers a page's latest word, the newest one last. Null forgets it. */
function remember<Place>(places: Map<WebContents, Place>, page: WebContents, place: Place | null): void {
  if (!places.has(page)) page.once("destroyed", () => places.delete(page));
  places.delete(page);
  if (place !== null) places.set(page, place);
}

export function createManagerPlaces(owner: MediaOwner): ManagerPlaces {
  const folders = new Map<WebContents, ManagerMediaFolder>();
  const searches = new Map<WebContents, ManagerMediaSearch>();
  let told = "null";

  const newest = <Place extends { scope: string }>(places: Map<WebContents, Place>): Place | null => {
    const { page, scope } = owner.current ?? {};
    const others = [...places].reverse().find(([each, place]) => each !== page && place.scope === scope);
    return others?.[1] ?? null;
  };

  return {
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
      const search = newest(searches);
      const text = JSON.stringify(search);
      if (!owner.current || text === told) return;
      told = text;
      tellPage(owner.current.page, "onManagerMediaSearch", search);
    },
    readFolder: (page) => (owner.owns(page) ? (newest(folders)?.id ?? null) : null),
  };
}
