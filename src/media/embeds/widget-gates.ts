/** Answers, without loading anything, whether players may show on this page. */
import { account, isPublicPage, type ViewerWidgetPolicy } from "../../server/state/index.ts";
import { isMediaOn, readWidgetConsent } from "./consent.ts";

/** Whether players may show at all. A signed-in visitor of a collection decides for each provider. */
export function mediaEmbedsEnabled(): boolean {
  return (isPublicPage() && Boolean(account.user)) || isMediaOn();
}

/** What the signed-in visitor of a collection has chosen, once the server has told. */
export function publicWidgetPolicy(): ViewerWidgetPolicy | null {
  const { user, widgetPolicy } = account;
  return isPublicPage() && user && widgetPolicy?.viewer === user.hash ? widgetPolicy : null;
}

/** Whether a provider may show, as far as anybody has decided. The row still asks. */
export function isProviderAllowed(provider: string): boolean {
  if (!mediaEmbedsEnabled()) return false;
  if (!isPublicPage() || !account.user) return !isProviderDenied(provider);
  const policy = publicWidgetPolicy();
  return Boolean(policy?.enabled) && !policy?.denied.includes(provider);
}

/** Whether somebody has said no to a provider */
export function isProviderDenied(provider: string): boolean {
  if (isPublicPage()) return Boolean(publicWidgetPolicy()?.denied.includes(provider));
  return readWidgetConsent().choices[provider] === "deny";
}
