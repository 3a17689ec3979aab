/**
 * The place of one bookmark's player: in its details, in a text document, or hidden for a queue. It asks for consent
 * before a provider loads for the first time, creates the player, connects it to a media session if there is one, and
 * follows later decisions about players.
 */
import { locateStackItem } from "../../../shared/bookmarks/index.ts";
import type { ConsentAction, WidgetConsentState } from "../../../shared/protocol/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import {
  applyEmbedSkeleton,
  createEmbedContainer,
  createEmbedSkeleton,
  currentWidgetContext,
  detectEmbed,
  type EmbedContainer,
  hostedProvider,
  isBlockedSource,
  isProviderAllowed,
  isProviderDenied,
  loadWidgetConsent,
  makeMediaRow,
  mediaEmbedsEnabled,
  mediaRowEntries,
  mediaRowHooks,
  onMediaPlayerBlockedChange,
  onPageChange,
  providerName,
  publicWidgetPolicy,
  readWidgetConsent,
  setProviderConsent,
  type WidgetConsentChange,
  type WidgetContext,
  widgetConsentEvent,
} from "../embeds/index.ts";
import type {
  EmbedMatch,
  InitialQueue,
  MediaItem,
  MediaRowEntry,
  MediaRowOptions,
  MountMediaRow,
  QueueStart,
  RowSession,
  TrackRequest,
} from "../types/index.ts";
import { showWidgetConsentDialog } from "./consent-dialog.ts";
import { makePlayablePicture } from "./playable-picture.ts";

/** Names for media that play without a provider */
const DIRECT_NAMES: Readonly<Record<string, string>> = {
  directVideo: "[[this video =wgn001]]",
  hlsVideo: "[[this stream =wgn002]]",
  dashVideo: "[[this stream =wgn002]]",
};

export const mountMediaRow: MountMediaRow = (parent, address, options = {}, queueStart) => {
  const match = mediaEmbedsEnabled() && detectEmbed(address);
  if (!match) return null;
  const { sessions } = mediaRowHooks;
  const { resume, source } = options;
  const root = (source && (queueStart?.root ?? sessions?.playbackRootFor(options.root ?? null, source))) ?? null;
  if (resume && !root) return null;

  const row = options.loadingRow ?? makeMediaRow(match, options);
  if (!options.loadingRow) {
    row.style.display = "none";
    parent.append(row);
  }
  const isElsewhere = isBlockedSource(account.url(), source);
  const running = !queueStart && source && root && !isElsewhere ? sessions?.findRunningSession(source, root) : null;
  if (running) {
    attachTo(running, row, match, options);
    return row;
  }
  if (!resume && !options.loadingRow && isProviderAllowed(match.provider) && !isElsewhere) {
    row.style.display = "";
    row.ariaBusy = "true";
    if (!options.autoplay) row.append(createEmbedSkeleton(match.config.skeleton(match.id)));
  }
  new MediaRow(row, match, address, options, root, queueStart).begin(queueStart?.state);
  return row;
};

/** The player of this item is already open: moves it back into the details. */
function attachTo(session: RowSession, row: HTMLElement, match: EmbedMatch, options: MediaRowOptions): void {
  row.replaceChildren();
  row.style.display = "";
  row.ariaBusy = "false";
  applyEmbedSkeleton(row, match.config, match.id);
  session.attach(row, options);
  if (options.resume || options.background) return;
  for (const entry of mediaRowEntries) {
    if (entry instanceof MediaRow && entry.session === session) entry.details = { row, options };
  }
}

class MediaRow implements MediaRowEntry {
  readonly source!: MediaItem;
  readonly root!: string;
  session: RowSession | null = null;
  details: MediaRowEntry["details"];
  #row: HTMLElement;
  #options: MediaRowOptions;
  readonly #match: EmbedMatch;
  readonly #address: string;
  readonly #viewRoot: string | null;
  readonly #context: WidgetContext = currentWidgetContext();
  readonly #ended = new AbortController();
  #initialQueue: InitialQueue | null;
  #consent: WidgetConsentState | null;
  /** The user's decision here, until the server has saved it */
  #pending: ConsentAction | null = null;
  #container: EmbedContainer | null = null;
  /** The player has been created, or will be when the session needs it. */
  #started = false;
  /** Play was pressed but the player failed to load, so the next attempt skips the preview picture. */
  #playsAgain = false;
  /** Increases with every player, so that callbacks of earlier ones can be ignored */
  #build = 0;
  #isEnding = false;

  constructor(
    row: HTMLElement,
    match: EmbedMatch,
    address: string,
    options: MediaRowOptions,
    root: string | null,
    queueStart: QueueStart | undefined,
  ) {
    this.#row = row;
    this.#match = match;
    this.#address = address;
    this.#options = options;
    this.#viewRoot = options.root ?? null;
    this.#initialQueue = queueStart?.initialQueue ?? null;
    this.#consent = firstConsent(match.provider);
    this.details = options.resume || options.background ? null : { row, options };
    if (!options.source || !root) return;
    this.source = options.source;
    this.root = root;
    mediaRowEntries.add(this);
  }

  isCurrent(): boolean {
    return this.#context.isCurrent();
  }

  begin(consent: WidgetConsentState | undefined): void {
    const { signal } = this.#ended;
    const onConsent = (event: Event) => this.#onConsent((event as CustomEvent<WidgetConsentChange>).detail);
    window.addEventListener(widgetConsentEvent, onConsent, { signal });
    // Sends a decision again that hasn't reached the server.
    window.addEventListener("online", () => this.#refresh(), { signal });
    const ends = [onPageChange(() => this.#onPageChange()), onMediaPlayerBlockedChange(() => this.#refresh())];
    signal.addEventListener(
      "abort",
      () => {
        for (const end of ends) end();
      },
      { once: true },
    );
    if (consent) this.#apply(consent);
    else this.#refresh();
  }

  dispose(): void {
    if (this.#ended.signal.aborted) return;
    this.#ended.abort();
    mediaRowEntries.delete(this);
    this.#container?.destroy();
    this.session?.dispose();
    this.#row.remove();
    // The player may have moved to different details since.
    this.details?.row.remove();
  }

  get #alive(): boolean {
    if (this.#ended.signal.aborted || !this.isCurrent() || !mediaEmbedsEnabled()) return false;
    return this.#isHeld || (this.#row.isConnected && this.#options.isCurrent?.() !== false);
  }

  /** Whether its session keeps the player alive, even if the row is gone */
  get #isHeld(): boolean {
    return Boolean(this.session?.retaining || this.session?.attached);
  }

  get #isElsewhere(): boolean {
    return isBlockedSource(this.#context.url, this.#options.source);
  }

  get #isAllowed(): boolean {
    const { provider } = this.#match;
    return (
      this.#alive &&
      !this.#isElsewhere &&
      this.#consent?.enabled === true &&
      this.#consent.choices[provider] === "allow"
    );
  }

  #onPageChange(): void {
    const { details, session } = this;
    if (session && details && !details.row.isConnected && this.#row.isConnected) {
      // The player was shown in different details for a while.
      this.details = { row: this.#row, options: this.#options };
      session.attach(this.#row, this.#options);
    }
    session?.onDetailsChange();
    if (!this.#row.isConnected && !this.#isHeld) this.dispose();
  }

  #onConsent({ context, reset, state }: WidgetConsentChange): void {
    if (reset || !this.isCurrent() || !mediaEmbedsEnabled()) this.dispose();
    else if (state && context?.url === this.#context.url) this.#apply(state);
  }

  /** Reads the current consent. The result arrives as an event. */
  #refresh(): void {
    if (!this.#alive) return;
    if (this.#isElsewhere) {
      if (this.#consent) this.#apply(this.#consent);
      else this.#hide();
    } else if (this.#pending) {
      this.#save(this.#pending);
      // The player doesn't wait until the server can be reached.
      if (!this.#started) this.#apply(this.#consent!);
    } else if (!this.#started) {
      loadWidgetConsent(this.#context).catch((error: unknown) =>
        console.warn("The choices about players could not be read.", error),
      );
    }
  }

  #decide(choice: ConsentAction): void {
    if (!this.#alive || !this.#consent) return;
    const keepFocus = this.#focusKeeper();
    this.#pending = choice;
    this.#apply(this.#withChoice(this.#consent, choice));
    this.#save(choice);
    if (this.#started) keepFocus();
  }

  /**
   * Remembers whether the pressed button, which is about to disappear, has the focus. The returned function then
   * focuses the player.
   */
  #focusKeeper(): () => void {
    const hadFocus = this.#row.contains(document.activeElement);
    return () => {
      if (!hadFocus) return;
      this.#row.tabIndex = -1;
      this.#row.focus({ preventScroll: true });
    };
  }

  #withChoice(state: WidgetConsentState, choice: ConsentAction): WidgetConsentState {
    const word = choice === "deny" ? "deny" : "allow";
    return { ...state, choices: { ...state.choices, [this.#match.provider]: word } };
  }

  #save(choice: ConsentAction): void {
    setProviderConsent(this.#context, this.#consent!, choice, this.#match.provider).then(
      () => {
        if (this.#pending === choice) this.#pending = null;
      },
      (error: unknown) => console.warn("A choice about a player has not been saved yet.", error),
    );
  }

  #apply(incoming: WidgetConsentState): void {
    if (!this.#alive) return;
    const { session } = this;
    if (this.#options.resume && !session && mediaRowHooks.sessions?.hasLiveSession()) {
      this.dispose();
      return;
    }
    const epoch = this.#consent?.epoch;
    if (epoch !== undefined && incoming.epoch !== epoch) this.#pending = null;
    this.#consent = this.#overlaid(incoming);
    if (this.#started && this.#isAllowed && incoming.epoch === epoch) return;

    this.#endPlayer();
    if (session) {
      const isWanted = this.#row.isConnected && this.#options.isCurrent?.() !== false;
      if (!isWanted) {
        session.dispose();
        return;
      }
      this.session = null;
      session.dispose();
    }
    this.#row.replaceChildren();
    if (this.#isAllowed) this.#play();
    else this.#ask();
  }

  /** A decision made here counts until the server contradicts it. */
  #overlaid(state: WidgetConsentState): WidgetConsentState {
    const isOpen = this.#pending && !state.choices[this.#match.provider];
    return isOpen ? this.#withChoice(state, this.#pending!) : state;
  }

  #endPlayer(): void {
    this.#started = false;
    this.#build++;
    this.#container?.destroy();
    this.#container = null;
  }

  #hide(): void {
    this.#row.replaceChildren();
    this.#row.style.display = "none";
    this.#row.ariaBusy = "false";
  }

  #ask(): void {
    const { provider } = this.#match;
    if (this.#isElsewhere || !this.#consent?.enabled || this.#consent.choices[provider] === "deny") {
      this.#hide();
      return;
    }
    const direct = DIRECT_NAMES[provider];
    this.#row.style.display = "";
    this.#row.ariaBusy = "false";
    showWidgetConsentDialog(this.#row, {
      name: direct ? lang(direct) : providerName(provider),
      direct: direct !== undefined,
      onChoose: (choice) => this.#decide(choice),
    });
  }

  #play(): void {
    const { id, config, provider } = this.#match;
    const row = this.#row;
    const build = this.#build;
    const epoch = this.#consent!.epoch;
    const isValid = () => this.#build === build && this.#consent?.epoch === epoch && this.#isAllowed;
    this.#started = true;
    row.classList.remove("embed-consent");
    row.style.display = "";
    row.ariaBusy = "false";
    applyEmbedSkeleton(row, config, id);

    const session = this.#makeSession(isValid, epoch);
    let target = row;
    if (session) {
      this.session = session;
      session.attach(row, this.#options);
      target = makeElement("div", `linkDetailsEmbed embed-${provider}`);
      session.host.append(target);
      session.prepare();
    }
    const { background, deferred, resume, source } = this.#options;
    const autoplay = session?.autoplay ?? this.#options.autoplay === true;
    const ifValid =
      <Values extends unknown[]>(run: ((...values: Values) => unknown) | undefined) =>
      (...values: Values) => {
        if (isValid()) run?.(...values);
      };
    const hosted = hostedProvider(this.#context, this.source, this.#match, epoch);
    /** `plays`: the user has just asked for it. */
    const begin = (plays = autoplay) => {
      if (!isValid() || this.#container) return;
      session?.setStartPlayback(null, plays);
      this.#container = createEmbedContainer(target, hosted ?? config, id, isValid, {
        url: this.#address,
        title: (source && locateStackItem(account.stack, source.stack_id)?.item.nickname) ?? "",
        anchor: this.#row,
        autoplay: plays,
        eager: Boolean(plays || resume || background),
        showSkeleton: !autoplay,
        retained: () => session?.retaining === true,
        onRetry: () => {
          const keepFocus = this.#focusKeeper();
          this.#playsAgain = plays && !autoplay;
          this.#endPlayer();
          this.#refresh();
          keepFocus();
        },
        onEnded: ifValid(() => this.#onMediaEnd(isValid)),
        ...(session && {
          onWidgetState: ifValid((state) => session.onWidgetState(state)),
          onController: ifValid((controller) => session.setController(controller)),
          onState: ifValid((report) => session.onState(report)),
          onError: ifValid((error) => session.error(error)),
          systemTransport: ifValid((action) => session.systemAction(action)),
          onFullscreenRequest: ifValid(() => session.toggleFullscreen()),
        }),
      });
    };
    const waits = Boolean(session && (resume || deferred));
    const picture = hosted || autoplay || resume || background ? null : config.getThumbnail?.(id);
    if (picture) this.#showPicture(target, picture, session, waits, () => begin(true));
    else if (waits) session!.setStartPlayback(begin, true);
    else begin();
  }

  /**
   * Shows a preview picture. Nothing else loads until the user presses play, on the picture or in the session's bar.
   */
  #showPicture(
    target: HTMLElement,
    address: string,
    session: RowSession | null,
    waits: boolean,
    begin: () => void,
  ): void {
    const { config, id } = this.#match;
    const start = () => {
      if (!picture.isConnected) return;
      const keepFocus = this.#focusKeeper();
      picture.remove();
      begin();
      keepFocus();
    };
    // Start with the session, because no player may start before its session is in the foreground.
    const play = () => (session ? session.systemAction("play") : start());
    const picture = makePlayablePicture(address, applyEmbedSkeleton(target, config, id), play);
    target.append(picture);
    session?.setStartPlayback(start, waits);
    if (!this.#playsAgain) return;
    this.#playsAgain = false;
    play();
  }

  #makeSession(isValid: () => boolean, epoch: string): RowSession | null {
    const { sessions } = mediaRowHooks;
    if (!sessions || !this.source || !this.root) return null;
    const initialQueue = this.#initialQueue;
    this.#initialQueue = null;
    let session: RowSession | null = null;
    session = sessions.createMediaSession(
      this.#match,
      {
        ...this.#options,
        source: this.source,
        root: this.root,
        viewRoot: this.#viewRoot,
        initialQueue,
        loadTrack: async (item, request) => isValid() && this.#loadTrack(item, request, epoch),
      },
      () => this.#alive,
      () => this.#consent,
      (returns) => {
        // If this row ends the session itself, it clears `session` first.
        if (this.session === session) this.#onSessionEnd(returns);
      },
    );
    return session;
  }

  /** Creates the player of another item of the queue in place of this one. */
  async #loadTrack(item: MediaItem, request: TrackRequest, epoch: string): Promise<boolean> {
    if (request.root !== this.#viewRoot) return false;
    const state = isPublicPage() ? this.#consent! : readWidgetConsent();
    if (state.epoch !== epoch) return false;
    const root = request.selectionRoot ?? this.root;
    return Boolean(await mediaRowHooks.sessions!.startQueueItem(item, request, root, this.#overlaid(state)));
  }

  #onMediaEnd(isValid: () => boolean): void {
    if (this.#isEnding) return;
    this.#isEnding = true;
    setTimeout(async () => {
      try {
        if (!isValid()) return;
        if (this.session) await this.session.onEnded();
        else await this.#options.onEnded?.(() => this.#consent, isValid);
      } catch (error) {
        console.error("The action after the end of a player has failed.", error);
      } finally {
        this.#isEnding = false;
      }
    });
  }

  /**
   * Another session has started, or the user has closed this one. If the details are still open, the player can be
   * started again there.
   */
  #onSessionEnd(returns: boolean): void {
    this.session = null;
    const { details } = this;
    const isShown = details?.row.isConnected && details.options.isCurrent?.() !== false;
    if (!returns || !isShown) {
      this.dispose();
      return;
    }
    this.#endPlayer();
    if (this.#row !== details.row) this.#row.remove();
    this.#row = details.row;
    this.#options = { ...details.options, autoplay: false, deferred: false };
    queueMicrotask(() => {
      if (!this.#ended.signal.aborted && !this.session && this.#consent) this.#apply(this.#consent);
    });
  }
}

/** What is known before the server has answered */
function firstConsent(provider: string): WidgetConsentState | null {
  if (publicWidgetPolicy()?.enabled === false) return { epoch: "0", choices: {}, enabled: false };
  return isProviderDenied(provider) ? { epoch: "0", choices: { [provider]: "deny" }, enabled: true } : null;
}
