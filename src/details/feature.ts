/** Opens links in their own panels, and keeps open details up to date with the account. */
import { LINK } from "../../shared/bookmarks/index.ts";
import { type PanelKind, registerPanelKind } from "../lists/index.ts";
import { type AccountChanges, account, canUsePrivateProxy, onAccountChange } from "../server/state/index.ts";
import { installNotices, readOpenLinks } from "./notices/index.ts";
import {
  broadcastReminderChange,
  broadcastUrlChanged,
  forgetFolderLocations,
  type LinkDetails,
  viewsOf,
} from "./view/index.ts";

/**
 * Loaded with the form and the folder navigator, which the lists don't need. Once it is set, details open without
 * waiting.
 */
let View: typeof LinkDetails | undefined;

async function loadView(): Promise<typeof LinkDetails> {
  View ??= (await import("./view/link-details.ts")).LinkDetails;
  return View;
}

const linkPanel: PanelKind = {
  async mount(body, record, { inPlace, mediaAutoplay }) {
    const view = new (View ?? (await loadView()))();
    view.openDetails(body, record, { showOpenLocation: inPlace, mediaAutoplay });
    return {
      async refresh(changed) {
        view.showLoadedDetails(changed);
      },
      close: () => view.close(),
      focus: () => body.querySelector<HTMLElement>(".linkDetailsTitle")?.focus(),
    };
  },
};

/** Loads the code for opening links, once the lists are there. */
export function prepareDetails(): void {
  loadView().catch((error: unknown) => console.error("The details of links could not be loaded.", error));
}

/** Starts with a visit of the manager page. */
export function startDetails(visit: AbortSignal): void {
  installNotices();
  registerPanelKind(LINK, linkPanel);
  account.broadcastUrlChanged = broadcastUrlChanged;
  onAccountChange("items", followItems, visit);
  // The user may never return to a hidden page.
  document.addEventListener("visibilitychange", () => document.hidden && saveOpenDetails(), { signal: visit });
  onAccountChange(
    "settings",
    ({ isSaved, name }) => {
      if (name === "proxy" && isSaved && canUsePrivateProxy()) readOpenLinks();
    },
    visit,
  );
  onAccountChange("reminders", ({ reminder, stackId }) => broadcastReminderChange(stackId, reminder), visit);
}

/** The request functions show failures to the user. */
function saveOpenDetails(): void {
  for (const view of viewsOf()) view.flushDetails().catch(() => {});
}

function followItems({ events }: AccountChanges["items"]): void {
  const ofItems = events.filter((event) => event.table === "stack");
  const changesFolders = ofItems.some(({ data_type }) => data_type === "folder");
  if (changesFolders) forgetFolderLocations();
  const changed = new Set(ofItems.map(({ stack_id }) => Number(stack_id)));
  for (const view of viewsOf()) {
    if (changesFolders || changed.has(view.objMenuStack!.stack_id)) view.followTree();
  }
}
