/**
 * The folder of a bookmark. Selecting another one has to be confirmed with "Move", which calls the owner to move the
 * bookmark, unless the owner saves the folder together with everything else.
 */
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import {
  defineFolderNavigator,
  FOLDER_NAVIGATOR,
  type FolderNavigatorElement,
  type NavigatorLocation,
} from "../../folders/navigator/index.ts";
import type { FolderRecommendationRequest } from "../../suggestions/index.ts";
import { locationKey, normalizeLocation } from "./editor-location.ts";
import type { AppliedLocation, EditorLocation, LocationOptions } from "./types.ts";

export class LocationRow {
  readonly element = makeElement("div", "linkDetailsRow linkDetailsLocation");
  readonly navigator: FolderNavigatorElement;
  /** Updated with the bookmark's current location */
  readonly #options: LocationOptions;
  readonly #actions = makeElement("div", "linkDetailsLocationActions");
  /** Tells screen readers that a selected folder still has to be confirmed. */
  readonly #hint = makeElement("span", "linkDetailsLocationHint");
  readonly #cancel = makeButton(lang("[[Cancel =b4995d]]"), "plain");
  readonly #move = makeButton(lang("[[Move =dtmove]]"));
  /** The current location of the bookmark */
  #committed: EditorLocation;

  constructor(options: LocationOptions, isEditable: boolean) {
    this.#options = options;
    defineFolderNavigator();
    this.navigator = document.createElement(FOLDER_NAVIGATOR) as FolderNavigatorElement;
    if (options.recommendation) options.recommendation = askWhenReached(options.recommendation, this.navigator);
    if (options.className) this.navigator.classList.add(...options.className.trim().split(/\s+/));
    const { newFolderName = "", selectedFolderId, virtualFolderNames = [] } = options;
    const virtual = [...virtualFolderNames];
    this.#show(normalizeLocation({ parentId: Number(selectedFolderId), virtualFolderNames: virtual, newFolderName }));
    this.#committed = this.#chosen;
    for (const type of ["dovenix-folder-change", "dovenix-folder-input"] as const) {
      this.navigator.addEventListener(type, (event) => {
        options.onInput?.(normalizeLocation(event.detail), event);
        this.#showActions();
        if (type === "dovenix-folder-change" && !this.#isCommitted) {
          this.#hint.textContent = lang("[[Confirm with “Move”. =dtmvcf]]");
        }
      });
    }
    this.element.append(makeElement("span", "label", lang("[[Folder =fnvfld]]")), this.navigator);
    if (isEditable && options.showActions !== false) {
      this.#cancel.addEventListener("click", () => this.#revert());
      this.#move.addEventListener("click", () => void this.#commit());
      this.#actions.append(this.#cancel, this.#move);
      this.#actions.dataset["staysInSight"] = "";
      this.#hint.role = "status";
      this.element.append(this.#hint, this.#actions);
    }
    this.#showActions();
  }

  /** The tree has changed, or the bookmark was moved. A selection that hasn't been confirmed stays. */
  update(locations: readonly NavigatorLocation[], parentId: number = this.#committed.parentId): void {
    const { navigator } = this;
    const isChoosing = !this.#isCommitted;
    this.#options.locations = locations;
    this.#keep(normalizeLocation({ parentId }));
    navigator.updateLocations(locations);
    if (!isChoosing) navigator.selectedFolderId = parentId;
    this.#showActions();
  }

  /** Selects another location, which has to be confirmed. */
  choose(location: Partial<EditorLocation>): void {
    this.#show(normalizeLocation(location));
    this.#showActions();
  }

  get #chosen(): EditorLocation {
    return normalizeLocation(this.navigator.folderSelection);
  }

  get #isCommitted(): boolean {
    return locationKey(this.#chosen) === locationKey(this.#committed);
  }

  #show({ newFolderName, parentId: selectedFolderId, virtualFolderNames }: EditorLocation): void {
    this.navigator.configure({ ...this.#options, selectedFolderId, virtualFolderNames, newFolderName });
  }

  /** Remembers the bookmark's current location. */
  #keep(location: EditorLocation): void {
    const { newFolderName, parentId: selectedFolderId, virtualFolderNames } = location;
    this.#committed = location;
    Object.assign(this.#options, { selectedFolderId, virtualFolderNames, newFolderName });
  }

  #showActions(): void {
    this.#actions.hidden = this.#isCommitted && !this.#move.ariaBusy;
    if (this.#isCommitted) this.#hint.textContent = "";
  }

  #revert(): void {
    this.#show(this.#committed);
    this.#showActions();
    this.navigator.focus({ preventScroll: true });
    this.#options.onRevert?.(this.#committed);
  }

  async #commit(): Promise<void> {
    const { navigator } = this;
    // The latest selection isn't available until its animations have ended.
    navigator.settle();
    const chosen = this.#chosen;
    if (this.#isCommitted) {
      this.#showActions();
      return;
    }
    const hadFocus = this.#actions.contains(document.activeElement);
    this.#setBusy(true);
    try {
      const applied = await this.#options.onChange?.(chosen);
      if (applied !== false) this.#apply(chosen, applied);
    } catch (error) {
      console.error("A bookmark could not be moved.", error);
      this.#options.onError?.(error);
    } finally {
      this.#setBusy(false);
      this.#showActions();
      // A disabled button loses the focus.
      if (hadFocus && document.activeElement === document.body) {
        (this.#actions.hidden ? navigator : this.#move).focus({ preventScroll: true });
      }
    }
  }

  #apply(chosen: EditorLocation, applied: AppliedLocation = {}): void {
    const { locations, selectedFolderId, ...rest } = applied;
    const parentId = selectedFolderId ?? applied.parentId ?? chosen.parentId;
    const hasMovedOn = locationKey(this.#chosen) !== locationKey(chosen);
    if (locations) this.#options.locations = locations;
    this.#keep(normalizeLocation({ ...chosen, ...rest, parentId }));
    // The user has selected another location in the meantime, which stays selected.
    if (hasMovedOn) this.navigator.updateLocations(this.#options.locations ?? []);
    else this.#show(this.#committed);
    this.#options.onCommitted?.({ ...this.#committed });
  }

  #setBusy(isBusy: boolean): void {
    this.#cancel.disabled = this.#move.disabled = isBusy;
    if (isBusy) q(this.#move).buttonLoading();
    else q(this.#move).buttonStopLoading();
  }
}

/** Names for new folders are only shown in the navigator's list, so they aren't requested until the user reaches it. */
function askWhenReached(request: FolderRecommendationRequest, navigator: HTMLElement): FolderRecommendationRequest {
  const { recommender, suppressExistingFolders } = request;
  if (!recommender || !suppressExistingFolders) return request;
  const reached = new Promise<void>((resolve) => {
    for (const type of ["pointerenter", "focusin"]) navigator.addEventListener(type, () => resolve(), { once: true });
  });
  return { ...request, recommender: (question) => reached.then(() => recommender(question)) };
}

function makeButton(label: string, className = ""): HTMLButtonElement {
  const button = makeElement("button", `button ${className}`.trim(), label);
  button.type = "button";
  q(button).captureFocus();
  return button;
}
