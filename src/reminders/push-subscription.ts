/** Lets the server tell this browser of reminders while no page is open. The desktop application tells people by itself. */

export async function subscribeToPush(): Promise<number | null> {
  return null;
}

/** None is kept in the page. */
export function getPushSubscriptionId(): null {
  return null;
}

export function requestNotificationPermission(): NotificationPermission {
  return "default";
}

export function resetPushSubscription(): void {}
