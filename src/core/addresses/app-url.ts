/** Lets a host environment around the page give our own addresses another form, for people to copy and share. */
import { callGuarded } from "../errors/index.ts";

declare global {
  interface Window {
    /** Set by a host environment; the desktop application has none. */
    dovenixAddresses?: { url(address: string): string | null | undefined };
  }
}

/** The address to give to others for one of our own pages. */
export function resolveAppUrl(address: string): string {
  return callGuarded(() => window.dovenixAddresses?.url(address), undefined) ?? address;
}
