/** Lets a host environment around the page change the form of our own addresses that users copy and share. */
import { callGuarded } from "../errors/index.ts";

declare global {
  interface Window {
    /** Set by a host environment; the desktop application has none. */
    dovenixAddresses?: { url(address: string): string | null | undefined };
  }
}

/** The address of one of our own pages, in the form to be shared with others. */
export function resolveAppUrl(address: string): string {
  return callGuarded(() => window.dovenixAddresses?.url(address), undefined) ?? address;
}
