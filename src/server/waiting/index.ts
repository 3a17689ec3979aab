/** What the quick-add route stores for the manager page: the address to add, and where it came from. */
import { localStorageArea, syncStorageArea } from "../../core/storage/index.ts";

const ADDRESS = "quick-add-url";
const MODALITY = "quick-add-modality";

/** Stores an address until an account is opened. */
export function storeWaitingAddress(address: string): Promise<void> {
  return localStorageArea.set(ADDRESS, address);
}

/** Returns the address that is waiting to be added, or "". */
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

/** Stores which kind of button the user has come from, for the account that is opened next. */
export function storeModality(modality: string): void {
  syncStorageArea.set(MODALITY, modality).catch(syncStorageArea.handleError);
}

/** Returns which kind of button the user has come from, or "". */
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
