/** What the quick-add route leaves on this device for the manager page: the address to add, and how somebody came to it. */
import { localStorageArea, syncStorageArea } from "../../core/storage/index.ts";

const ADDRESS = "quick-add-url";
const MODALITY = "quick-add-modality";

/** Keeps an address until an account has opened. */
export function keepWaitingAddress(address: string): Promise<void> {
  return localStorageArea.set(ADDRESS, address);
}

/** The address that waits to be added, or "". */
export async function waitingAddress(): Promise<string> {
  try {
    return (await localStorageArea.get(ADDRESS)) ?? "";
  } catch (error) {
    localStorageArea.handleError(error);
    return "";
  }
}

export function forgetWaitingAddress(): void {
  localStorageArea.remove(ADDRESS).catch(localStorageArea.handleError);
}

/** Keeps by what kind of button somebody came, for the next account that opens. */
export function keepModality(modality: string): void {
  syncStorageArea.set(MODALITY, modality).catch(syncStorageArea.handleError);
}

/** By what kind of button somebody came, or "". */
export async function waitingModality(): Promise<string> {
  try {
    return (await syncStorageArea.get(MODALITY)) ?? "";
  } catch (error) {
    syncStorageArea.handleError(error);
    return "";
  }
}

export function forgetModality(): void {
  syncStorageArea.remove(MODALITY).catch(syncStorageArea.handleError);
}
