/**
 * The locks of one page in a document that several people are editing. A section is locked while somebody writes in it,
 * until they move on, pause, or are asked for it. Typed text is visible immediately, but only saved once its section
 * has been locked.
 */
import type { DocumentSaveLease, LockProofs, TakeoverRequest } from "../../../shared/protocol/index.ts";
import { TITLE_LOCK } from "../../../shared/protocol/index.ts";
import { reportClientError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { type DocumentValue, describeSectionChanges } from "../model/index.ts";
import type { DocumentEditor, OpenTextDocument, SectionLocks } from "../store/index.ts";
import { LockMarks } from "./lock-marks.ts";
import { SectionLease } from "./section-lease.ts";

const POLL_PERIOD = 1000;
/** A lock is released after this long without input, in milliseconds. */
const IDLE_TIME = 60_000;

/** Buttons, cards and checkboxes within the text */
const NO_TEXT = "[data-bookmark-card], .continuous-editor-tools, button, input";

export class SectionLockSession implements SectionLocks {
  readonly #document: OpenTextDocument;
  readonly #lease: SectionLease;
  readonly #editor: DocumentEditor | undefined;
  readonly #marks: LockMarks | undefined;
  readonly #controls = document.createElement("div");
  readonly #status = document.createElement("p");
  readonly #button = document.createElement("button");
  readonly #closed = new AbortController();
  /** The section that the user is editing here */
  #selected: string | null = null;
  /** The section that the user has requested */
  #request: TakeoverRequest | null = null;
  /** The user has left the text. A click or a key press in it ends this. */
  #hasLeft = false;
  #isSuspended = false;
  #activity = 0;
  #isPolling = false;
  #following: Promise<void> | undefined;

  constructor(open: OpenTextDocument) {
    this.#document = open;
    this.#lease = new SectionLease(open);
    // If the panel was closed, only saving remains.
    if (open.detached) {
      this.#closed.abort();
      return;
    }
    this.#editor = open.view?.core;
    if (this.#editor) {
      this.#marks = new LockMarks(this.#editor);
      this.#editor.admitEdit = (next) => this.#admit(next);
      this.#listenToEditor(this.#editor);
    }
    this.#makeControls();
    this.#listenToPage();
    const timer = setInterval(() => void this.#poll(), POLL_PERIOD);
    this.#closed.signal.addEventListener("abort", () => clearInterval(timer));
    void this.#poll();
  }

  claim(keys: readonly string[]): Promise<readonly string[]> {
    return this.#lease.claim(keys);
  }

  lease(): DocumentSaveLease {
    return this.#lease.lease();
  }

  async release(): Promise<void> {
    this.#leave();
    await this.#following;
  }

  depart(): void {
    this.#selected = null;
    this.#hasLeft = true;
    const { autosave, context } = this.#document;
    const proofs = this.#lease.proofs();
    if (!context.current || (!Object.keys(proofs).length && !this.#request)) return;
    const finish = autosave.dirty;
    // Send the last save before releasing the locks.
    if (finish) void autosave.flush();
    void this.#quietly(this.#releaseLocks(proofs, this.#request, finish));
  }

  close(): void {
    this.#closed.abort();
    this.#marks?.remove();
    this.#controls.remove();
    if (this.#editor) this.#editor.admitEdit = undefined;
  }

  get #isActive(): boolean {
    return !this.#closed.signal.aborted && !this.#isSuspended && !document.hidden && this.#document.context.current;
  }

  /** Whether an edit is allowed. It isn't in sections that others are editing. */
  #admit(next: DocumentValue): boolean {
    const { ids, titleChanged } = describeSectionChanges(this.#editor!.value, next);
    const keys = [...ids, ...(titleChanged ? [TITLE_LOCK] : [])];
    if (!keys.length) return true;
    this.#activity = performance.now();
    if (!this.#isActive || this.#document.autosave.blocked) return false;
    if (keys.some((key) => this.#lease.isTaken(key))) {
      this.#paint();
      return false;
    }
    // Saving would claim them too, but this way others see sooner who is writing there.
    if (!keys.every((key) => this.#lease.isHeld(key))) void this.#quietly(this.#lease.claim(keys));
    return true;
  }

  /** The section that contains the caret */
  #caretSection(): string | null {
    const point = this.#editor?.selection()?.focus;
    const field = point && this.#editor!.fields().find(({ key }) => key === point.key);
    if (!field) return null;
    return field.section < 0 ? TITLE_LOCK : this.#editor!.value.sections[field.section]!.id;
  }

  #caret() {
    const point = this.#editor?.selection()?.focus;
    const section = this.#caretSection();
    return point?.key && section ? { caret: { key: point.key, offset: point.offset, section } } : {};
  }

  #select(key = this.#caretSection()): void {
    if (!key || key === this.#selected || !this.#isActive) return;
    this.#selected = key;
    this.#activity = performance.now();
    this.#follow();
    this.#paint();
  }

  #leave(): void {
    this.#selected = null;
    this.#hasLeft = true;
    this.#follow();
    this.#paint();
  }

  /** Holds only the lock of the section that contains the caret. */
  #follow(): void {
    this.#following ??= this.#quietly(this.#holdSelected()).finally(() => {
      this.#following = undefined;
    });
  }

  async #holdSelected(): Promise<void> {
    for (let key: string | null | undefined; key !== this.#selected; ) {
      key = this.#selected;
      const others = () => this.#lease.proofs(key);
      const cancel = this.#request?.section === key ? null : this.#request;
      if (Object.keys(others()).length || cancel) {
        // Save what was written there while we still hold the lock.
        await this.#document.autosave.flush();
        await this.#releaseLocks(others(), cancel);
      }
      if (key && key === this.#selected && this.#isActive) await this.#lease.claim([key]);
    }
    this.#paint();
  }

  async #releaseLocks(proofs: LockProofs, cancel: TakeoverRequest | null, finish = false): Promise<void> {
    if (cancel === this.#request) this.#request = null;
    await this.#lease.exchange({ action: "release", proofs, cancel, finish });
  }

  async #poll(): Promise<void> {
    if (!this.#isActive || this.#isPolling) return;
    this.#isPolling = true;
    if (this.#selected && performance.now() - this.#activity > IDLE_TIME) this.#leave();
    await this.#quietly(this.#followOthers());
    this.#isPolling = false;
  }

  async #followOthers(): Promise<void> {
    const lease = this.#lease;
    const held = Object.keys(lease.proofs());
    await lease.exchange({ action: "poll", ...this.#caret() });
    if (!this.#isActive) return;
    const lost = held.find((key) => lease.isTaken(key));
    const asked = Object.values(lease.locks).find(({ requestedBy, token }) => token && requestedBy);
    const name = asked?.requestedBy ?? (lost && lease.locks[lost]!.name);
    if (name) {
      this.#leave();
      const text = "[[{name} is writing here now. What you wrote has been kept. =tedlos]]";
      showHardMessage(lang(text).replace("{name}", () => name));
    }
    this.#updateTakeover();
    const { autosave } = this.#document;
    if (lease.revision !== autosave.snapshot.revision) void autosave.refresh();
    else if (autosave.dirty) void autosave.flush();
    // The section has become free while it contained the caret, or an edit has extended beyond it.
    const selected = this.#selected;
    if (selected && !lease.isTaken(selected)) await lease.claim([selected]);
    if (Object.keys(lease.proofs(selected)).length) this.#follow();
    this.#paint();
  }

  /** A request ends when it is granted or another user gets the section. */
  #updateTakeover(): void {
    const lock = this.#request && this.#lease.locks[this.#request.section];
    if (!lock?.requested) this.#request = null;
  }

  async #askForSection(): Promise<void> {
    const key = this.#selected;
    const lock = key ? this.#lease.locks[key] : undefined;
    if (!key || !lock || lock.token || !this.#isActive) return;
    const title = lang("[[Take over =tedtak]]");
    const text = lang("[[{name} is writing here. Nothing written so far will be lost. =tedtaq]]").replace(
      "{name}",
      () => lock.name,
    );
    const isSure = await ask(
      title,
      text,
      [
        { label: lang("[[Cancel =b4995d]]"), value: false },
        { label: title, value: true, primary: true },
      ],
      this.#closed.signal,
    );
    if (!isSure || !this.#isActive) return;
    this.#selected = key;
    this.#hasLeft = false;
    this.#activity = performance.now();
    this.#request = { section: key, version: lock.version };
    await this.#lease.exchange({ action: "takeover", sections: [key], version: lock.version });
    this.#updateTakeover();
    if (!this.#lease.locks[key]) await this.#lease.claim([key]);
    this.#paint();
    this.#placeCaret(key);
  }

  #placeCaret(section: string): void {
    const editor = this.#editor;
    const index = editor?.value.sections.findIndex(({ id }) => id === section) ?? -1;
    const field = editor?.fields().find((each) => (section === TITLE_LOCK ? each.section < 0 : each.section === index));
    if (!editor || !field) return;
    editor.element.focus({ preventScroll: true });
    const point = { key: field.key, offset: 0 };
    editor.restoreSelection({ anchor: point, focus: point });
  }

  #paint(): void {
    if (this.#closed.signal.aborted) return;
    const lock = this.#selected ? this.#lease.locks[this.#selected] : undefined;
    const other = lock && !lock.token ? lock : undefined;
    const text = other ? lang("[[{name} is editing this section. =tedocc]]").replace("{name}", () => other.name) : "";
    // Written only once, because screen readers would repeat it at each poll.
    if (this.#status.textContent !== text) this.#status.textContent = text;
    this.#button.hidden = !other || this.#request?.section === this.#selected;
    this.#marks?.paint(this.#lease.locks, this.#document.autosave.snapshot.revision);
  }

  #makeControls(): void {
    this.#controls.className = "document-lock-controls";
    this.#status.role = "status";
    this.#button.type = "button";
    this.#button.className = "button";
    this.#button.textContent = lang("[[Take over =tedtak]]");
    this.#button.hidden = true;
    this.#button.addEventListener("click", () => void this.#quietly(this.#askForSection()));
    this.#controls.append(this.#status, this.#button);
    this.#document.view?.content.prepend(this.#controls);
  }

  #listenToEditor({ element }: DocumentEditor): void {
    const { signal } = this.#closed;
    const isText = ({ target }: Event) => target instanceof Element && !target.closest(NO_TEXT);
    const begin = (event: Event) => {
      if (!isText(event)) return;
      this.#hasLeft = false;
      this.#activity = performance.now();
    };
    element.addEventListener("pointerdown", begin, { signal });
    element.addEventListener("keydown", begin, { signal });
    const follow = () => {
      if (!this.#hasLeft && element.contains(document.activeElement)) this.#select();
    };
    document.addEventListener("selectionchange", follow, { signal });
    element.addEventListener("keydown", follow, { signal });
    element.addEventListener("pointerup", follow, { signal });
    const leave = ({ target }: Event) => {
      const isElsewhere = target instanceof Node && !element.contains(target) && !this.#controls.contains(target);
      if (isElsewhere && !this.#hasLeft) this.#leave();
    };
    document.addEventListener("pointerdown", leave, { capture: true, signal });
    document.addEventListener("focusin", leave, { signal });
  }

  #listenToPage(): void {
    const { signal } = this.#closed;
    const depart = () => this.depart();
    const poll = () => void this.#poll();
    window.addEventListener("blur", () => this.#hasLeft || this.#leave(), { signal });
    window.addEventListener("pagehide", depart, { signal });
    window.addEventListener("resize", () => this.#paint(), { signal });
    document.addEventListener("visibilitychange", () => (document.hidden ? depart() : poll()), { signal });
    window.addEventListener(
      "dovenix-document-suspend",
      () => {
        this.#isSuspended = true;
        depart();
      },
      { signal },
    );
    window.addEventListener(
      "dovenix-document-resume",
      () => {
        this.#isSuspended = false;
        poll();
      },
      { signal },
    );
  }

  /** If it fails, the next poll tries again. */
  async #quietly(step: Promise<unknown>): Promise<void> {
    try {
      await step;
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED || this.#closed.signal.aborted) return;
      this.#status.textContent = lang("[[Dovenix can’t tell right now who else is writing here. =tedunk]]");
      const isUnreached = error instanceof ProcedureError && !error.isFinal;
      if (!isUnreached) void reportClientError({ kind: "caught_error", message: "Locks of a document failed.", error });
    }
  }
}
