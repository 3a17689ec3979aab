/** Whether players may be shown on this page. Loads nothing. */
import { account, isPublicPage, type ViewerWidgetPolicy } from "../../server/state/index.ts";
import { isMediaOn, readWidgetConsent } from "./consent.ts";

/** Whether players may be shown at all. A signed-in visitor of a collection decides for each provider. */
export function mediaEmbedsEnabled(): boolean {
  return (isPublicPage() && Boolean(account.user)) || isMediaOn();
}

/** The choices of a collection's signed-in visitor, once the server has sent them */
export function publicWidgetPolicy(): ViewerWidgetPolicy | null {
  const { user, widgetPolicy } = account;
  return isPublicPage() && user && widgetPolicy?.viewer === user.hash ? widgetPolicy : null;
}

/** Whether a provider is allowed according to the decisions made so far. The row still asks if there is none. */
export function isProviderAllowed(provider: string): boolean {
  if (!mediaEmbedsEnabled()) return false;
  if (!isPublicPage() || !account.user) return !isProviderDenied(provider);
  const policy = publicWidgetPolicy();
  return Boolean(policy?.enabled) && !policy?.denied.includes(provider);
}

/** Whether the user has refused a provider */
export function isProviderDenied(provider: string): boolean {
  if (isPublicPage()) return Boolean(publicWidgetPolicy()?.denied.includes(provider));
  return readWidgetConsent().choices[provider] === "deny";
}
