/**
 * Hides the overlay on macOS when the user turns to something else. There, the character palette is an application of
 * its own: opening it from a field of the overlay must keep the overlay, and so must closing it, after which the system
 * gives the focus to the application that had it before the overlay came.
 */
import type { App, BrowserWindow, SystemPreferences } from "electron";

const CHARACTER_PALETTE = "com.apple.CharacterPaletteIM";

/** The application that a notice of the system's workspace is about. */
interface ActivationTarget {
  bundle: string;
  pid: number;
}

/** Reads the application from a notice, whose text holds it as "(com.example.name - 123)". */
export function activationTarget(info: Readonly<Record<string, unknown>>): ActivationTarget | undefined {
  const match = /\(([^()\s]+) - (\d+)\)/.exec(String(info["NSWorkspaceApplicationKey"] ?? ""));
  return match ? { bundle: match[1]!, pid: Number(match[2]) } : undefined;
}

/** Installs the handling until the application ends. `getArmedOverlay` answers the overlay while it may be dismissed. */
export function registerMacOverlayFocus(
  app: App,
  systemPreferences: SystemPreferences,
  getArmedOverlay: () => BrowserWindow | undefined,
  dismiss: () => void,
): void {
  /** The last other application that lost the focus. */
  let previousAppPid: number | undefined;
  /** The overlay over which the character palette was opened. */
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
