/**
 * The bridge object `dovenixDesktop`, through which pages communicate with the main process. The bridge script
 * implements it. Pages call it through wrappers, which return neutral values if there is no bridge.
 */
import type {
  AutoUpdateAnswer,
  BrowserChoice,
  DesktopBuildInfo,
  DesktopSettings,
  DesktopUpdateState,
  DesktopWindowAppearance,
  DesktopWindowKind,
  HotkeyStatus,
  ManagerMediaFolder,
  ManagerMediaSearch,
  MediaCommand,
  MediaCurtainMessage,
  MediaPlaybackRecord,
  MediaSource,
  MediaTransitionMessage,
  SettingsAnswer,
  ShownReminder,
  ThemeAuthoringScreenshot,
  UpdateCheckResult,
  WindowChromeState,
} from "./records.ts";
import type {
  SharedWidgetGeometry,
  SharedWidgetIdentity,
  SharedWidgetInput,
  SharedWidgetStatus,
  WidgetScroll,
} from "./shared-widgets.ts";

/** Ends a subscription. */
export type Unsubscribe = () => void;

/** Build, window, settings, updates, hotkey, browser, onboarding, external links and the overlay */
export interface DesktopCoreBridge {
  readonly isMas: boolean;
  readonly hasMacTitlebar: boolean;
  getWindowKind(): DesktopWindowKind | "";
  getInitialAppearance(): DesktopWindowAppearance | null;
  /** Called when another page has changed the look of the manager windows */
  onAppearance(callback: (settings: DesktopSettings) => void): Unsubscribe;
  onWindowChrome(callback: (state: WindowChromeState) => void): Unsubscribe;
  getBuildInfo(): Promise<DesktopBuildInfo>;
  getSettings(): Promise<DesktopSettings>;
  setSettings(updates: Partial<DesktopSettings>): Promise<SettingsAnswer>;
  getUpdateState(): Promise<DesktopUpdateState>;
  onAppUpdateState(callback: (state: DesktopUpdateState) => void): Unsubscribe;
  checkForUpdates(): Promise<UpdateCheckResult | undefined>;
  upgradeApp(): Promise<{ started: boolean }>;
  installPreparedUpdate(): Promise<true>;
  maybePromptAutoUpdates(userCreatedAt: unknown): Promise<AutoUpdateAnswer>;
  registerHotkey(accelerator: string): Promise<SettingsAnswer>;
  suspendHotkeyRegistration(): Promise<HotkeyStatus>;
  getHotkeyStatus(): Promise<HotkeyStatus>;
  chooseBrowser(): Promise<BrowserChoice | null>;
  completeOnboarding(choices: Partial<DesktopSettings>): Promise<SettingsAnswer>;
  openOnboarding(): Promise<true>;
  closeOnboarding(): Promise<true>;
  openExternalUrl(address: string): Promise<boolean>;
  onOverlayShown(callback: () => void): Unsubscribe;
  onOverlayHiding(callback: () => void): Unsubscribe;
  completeOverlayShow(): void;
  completeOverlayHide(): void;
  /** The page wasn't ready to be closed, but has now saved everything that it could. */
  completeSaves(): void;
  /**
   * Says that the system's file dialog is open for this page, or closed again. The dialog takes the focus, but the
   * overlay must stay open.
   */
  setFileChooserOpen(open: boolean): void;
  /** Says that the page has to run at full speed for a while, even if its window is hidden. */
  setWorking(working: boolean): void;
  /**
   * Says that the page shows the alert of a reminder. If no manager window has the focus, the system shows a
   * notification, once for all windows.
   */
  showReminder(reminder: ShownReminder): void;
  captureThemeAuthoringScreenshot(): Promise<ThemeAuthoringScreenshot>;
}

/** Short secrets, such as the session token, in the platform's protected storage */
export interface ProtectedStoreBridge {
  getProtectedValue(name: string): Promise<string | null>;
  setProtectedValue(name: string, value: string): Promise<void>;
  removeProtectedValue(name: string): Promise<void>;
}

/** Media ownership, the detached player, the audio source and shared widgets */
export interface DesktopMediaBridge {
  setMediaActive(active: boolean, scope: string): void;
  onMediaPlayerBlocked(callback: (blocked: boolean, source: MediaSource | null) => void): Unsubscribe;
  setMediaSource(source: MediaSource | null): void;
  /** Asks the playing window to play this track. Resolves with false if another account is open there. */
  requestMediaTrack(request: MediaSource): Promise<boolean>;
  onMediaTrackRequest(callback: (request: MediaSource) => void): Unsubscribe;
  setManagerMediaFolder(folder: ManagerMediaFolder | null): void;
  readManagerMediaFolder(): Promise<string | null>;
  setManagerMediaSearch(search: ManagerMediaSearch): void;
  onManagerMediaSearch(callback: (search: ManagerMediaSearch | null) => void): Unsubscribe;
  setMediaPlayback(record: MediaPlaybackRecord | null): void;
  setTrayPlayer(id: number, available: boolean): void;
  setPinnedMediaKeys(id: number, pinned: boolean, toggle: boolean): void;
  /** macOS only */
  takeMediaKeyTip?(): Promise<string | null>;
  /** macOS only */
  openMediaKeySettings?(): Promise<void>;
  onMediaToggle(callback: (command: MediaCommand) => void): Unsubscribe;
  setEmptyQueueState(subscription: number, state: unknown): void;
  onStartMediaQueue(
    callback: (id: number, action: string, list: unknown) => void,
    watch: (id: number | null) => void,
  ): Unsubscribe;
  confirmStartMediaQueue(id: number): Promise<boolean>;
  detachMediaWindow(reveal?: boolean): void;
  restoreMediaWindow(): void;
  closeMediaWindow(): Promise<boolean>;
  openMediaManager(destination: unknown): void;
  setMediaFullscreen(on: boolean): void;
  onMediaStage(callback: (staged: boolean) => void): Unsubscribe;
  onMediaCompact(callback: (compact: boolean) => void): Unsubscribe;
  onMediaHover(callback: (hovered: boolean) => void): Unsubscribe;
  onMediaStandalone(callback: (standalone: boolean) => void): Unsubscribe;
  onMediaCurtain(callback: (message: MediaCurtainMessage) => void): Unsubscribe;
  completeMediaCurtain(id: number): void;
  onMediaTransition(callback: (message: MediaTransitionMessage) => void): Unsubscribe;
  completeMediaTransition(id: number, phase: MediaTransitionMessage["phase"], reducedMotion: boolean): void;
  setMediaWidgetVisible(visible: boolean, layout: unknown): void;
  setMediaMenuHeight(height: number): Promise<boolean>;
  dragMediaWindow(phase: "start" | "move" | "end"): void;
  /** Returns a token with which the playing page may capture its own sound, once and within ten seconds. */
  getAudioAnalysisSource(): Promise<string>;
  /**
   * Absent unless the application was started with hidden players. Each call opens a window that exists as long as its
   * page needs it.
   */
  createSharedWidget?(
    identity: SharedWidgetIdentity,
    autoplay: boolean,
  ): Promise<{ token: number; remote: boolean; reused: boolean }>;
  placeSharedWidget(token: number, geometry: SharedWidgetGeometry): void;
  sendSharedWidgetInput(token: number, event: SharedWidgetInput): void;
  sharedWidgetScrollable(token: number, x: number, y: number): Promise<WidgetScroll | null>;
  releaseSharedWidget(token: number): void;
  controlSharedWidget(token: number, action: string, value?: number): void;
  onSharedWidgetState(callback: (token: number, state: SharedWidgetStatus) => void): Unsubscribe;
}

export interface DovenixDesktop extends DesktopCoreBridge, ProtectedStoreBridge, DesktopMediaBridge {}

/** The bridge of the window that shows an empty player before anything is played */
export interface EmptyPlayerBridge extends Pick<DesktopMediaBridge, "dragMediaWindow" | "setMediaMenuHeight"> {
  /**
   * Calls back immediately with the last state, and after each change. The state is null while no manager can play
   * anything.
   */
  onQueueState(callback: (state: unknown) => void): void;
  act(action: "previous" | "play" | "next" | "providers" | "manager" | "close", list?: readonly string[]): void;
}

declare global {
  /** Absent outside the desktop application. The page of the empty player has a smaller one. */
  var dovenixDesktop: DovenixDesktop | undefined;
}
