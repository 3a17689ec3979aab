/**
 * Hides the overlay on macOS when the user switches to another application. The character palette is an application of
 * its own: the overlay must stay open while it is used, and also when it closes and the system focuses the application
 * that was active before the overlay.
 */
import type { App, BrowserWindow, SystemPreferences } from "electron";

const CHARACTER_PALETTE = "com.apple.CharacterPaletteIM";

/** The application in a notification of the system's workspace */
interface ActivationTarget {
  bundle: string;
  pid: number;
}

/** Reads the application from a notification, whose text contains "(com.example.name - 123)". */
export function activationTarget(info: Readonly<Record<string, unknown>>): ActivationTarget | undefined {
  const match = /\(([^()\s]+) - (\d+)\)/.exec(String(info["NSWorkspaceApplicationKey"] ?? ""));
  return match ? { bundle: match[1]!, pid: Number(match[2]) } : undefined;
}

/** Starts this for the life of the application. `getArmedOverlay` returns the overlay while it may be hidden. */
export function registerMacOverlayFocus(
  app: App,
  systemPreferences: SystemPreferences,
  getArmedOverlay: () => BrowserWindow | undefined,
  dismiss: () => void,
): void {
  /** The other application that had the focus last */
  let previousAppPid: number | undefined;
  /** The overlay that was open when the character palette appeared */
  let pickerOverlay: BrowserWindow | undefined;

  const onDeactivated = (info: Record<string, unknown>) => {
    const target = activationTarget(info);
    if (target && target.pid !== process.pid && target.bundle !== CHARACTER_PALETTE) previousAppPid = target.pid;
  };

  const onActivated = (info: Record<string, unknown>) => {
    const overlay = getArmedOverlay();
    const overlayBefore = pickerOverlay;
    pickerOverlay = undefined;
    const target = activationTarget(info);
    if (!overlay || target?.pid === process.pid) return;
    if (target?.bundle === CHARACTER_PALETTE) {
      pickerOverlay = overlay;
      return;
    }
    const isReturn = target && (previousAppPid === undefined || target.pid === previousAppPid);
    if (!overlayBefore || !isReturn) {
      dismiss();
      return;
    }
    if (overlayBefore !== overlay) return;
    app.focus({ steal: true });
    overlay.focus();
  };

  const subscriptions = [
    systemPreferences.subscribeWorkspaceNotification(
      "NSWorkspaceDidDeactivateApplicationNotification",
      (_event, info) => onDeactivated(info),
    ),
    systemPreferences.subscribeWorkspaceNotification("NSWorkspaceDidActivateApplicationNotification", (_event, info) =>
      onActivated(info),
    ),
  ];
  app.on("browser-window-focus", (_event, window) => {
    pickerOverlay = undefined;
    const overlay = getArmedOverlay();
    if (overlay && window !== overlay) dismiss();
  });
  app.once("will-quit", () => {
    for (const id of subscriptions) systemPreferences.unsubscribeWorkspaceNotification(id);
  });
}
