/**
 * Builds the report of an unexpected error and sends it to the developers. Private data, and errors that can't be
 * fixed, are left out here. A reporter never throws and never shows anything.
 */
import { CLIENT_ERROR_PATH, type ClientErrorPost } from "../../../shared/protocol/index.ts";
import { isQuotaException, REQUEST_CANCELED, validStorageFailure } from "../errors/index.ts";
import {
  clipUtf8Text,
  normalizeClientErrorMessage,
  normalizeClientErrorSource,
  normalizeClientErrorStack,
} from "./report-text.ts";
import { classifyScriptOrigin, isConsoleCode, type PageLocation } from "./script-origin.ts";
import { startupDiagnosticsText } from "./startup-diagnostics.ts";

/** The mode in which reports are sent; in any other they are dropped. */
export const SENDING = "send";

/** What the caller knows about an error */
export interface ClientErrorReport {
  /** "error" when left out. */
  kind?: string;
  /** The error, or a text. */
  error?: unknown;
  /** Put before the error's own message. */
  message?: string;
  /** The address of the script that failed. */
  source?: string;
  line?: number | string;
  column?: number | string;
  /** Put before the error's own stack. */
  stack?: string;
  startup_diagnostics?: Record<string, unknown>;
}

/** The part of a report that describes the error */
export type ClientErrorPayload = Omit<ClientErrorPost, "app_version" | "build_medium" | "startup_diagnostics">;

/** Options of a reporter. Each can also be passed with a single report. */
export interface ClientErrorReporterOptions {
  mode?: string;
  /** The account server's address. */
  apiUrl?: string;
  appVersion?: string;
  /** The kind of build */
  buildMedium?: string;
  /** The page's location, by which its own scripts are recognized */
  location?: PageLocation;
  fetch?: typeof fetch;
}

export interface ClientErrorOptions extends ClientErrorReporterOptions {
  /** Drops errors of browser extensions, and of code that was typed into the console. */
  filterExternalExtensions?: boolean;
}

const MAX_BODY_LENGTH = 4000;

const UNCAUGHT = "^(?:Uncaught (?:\\(in promise\\) )?)?";
const QUOTA_MESSAGE = new RegExp(`${UNCAUGHT}(?:QuotaExceededError|NS_ERROR_DOM_QUOTA_REACHED)(?::|$)`);
const SECURITY_MESSAGE = new RegExp(`${UNCAUGHT}SecurityError:`);
const STORAGE_DENIED = /access is denied|access to.*is denied|denied access|not allowed|insecure/is;

/** Creates a reporter. Its options apply to every report that doesn't override them. */
export function createClientErrorReporter(configuration: ClientErrorReporterOptions = {}) {
  function createClientErrorPayload(
    details: ClientErrorReport,
    options: Pick<ClientErrorOptions, "location"> = {},
  ): ClientErrorPayload {
    const { error } = details;
    const rawStack = stackOf(details);
    const stack = normalizeClientErrorStack(rawStack);
    const [, frameSource = "", frameLine, frameColumn] = /(?:^|[\s(])([^\s()]+):(\d+):(\d+)\)?$/m.exec(stack) ?? [];
    const message =
      normalizeClientErrorMessage(details.message) ||
      normalizeClientErrorMessage(typeof error === "string" ? error : readText(error, "message")) ||
      clipUtf8Text(readText(error, "name"), 80) ||
      "An error without a message";
    return {
      kind: clipUtf8Text(details.kind || "error", 40),
      message: clipUtf8Text(storageLabel(error) + message, 500),
      script_origin: classifyScriptOrigin(
        details.source,
        rawStack,
        options.location ?? configuration.location ?? globalThis.location,
      ),
      source: normalizeClientErrorSource(details.source) || normalizeClientErrorSource(frameSource),
      line: position(details.line) || position(frameLine),
      column: position(details.column) || position(frameColumn),
      stack,
    };
  }

  /** Reports an error. Resolves with whether the server accepted the report; never rejects. */
  async function reportClientError(details: ClientErrorReport, options: ClientErrorOptions = {}): Promise<boolean> {
    try {
      const settings = { ...configuration, ...options };
      const send = settings.fetch ?? globalThis.fetch?.bind(globalThis);
      const apiUrl = clipUtf8Text(settings.apiUrl, 500).replace(/\/+$/, "");
      if (settings.mode !== SENDING || !send || !apiUrl || isNoise(details)) return false;

      const payload = createClientErrorPayload(details, options);
      if (options.filterExternalExtensions === true) {
        if (payload.script_origin === "external-extension") return false;
        if (isConsoleCode(details.source, stackOf(details))) return false;
      }
      const response = await send(apiUrl + CLIENT_ERROR_PATH, {
        method: "POST",
        headers: { "Content-Type": "application/x-www-form-urlencoded" },
        body: encodeReport(payload, settings, details.startup_diagnostics),
        // The page may be closing.
        keepalive: true,
        credentials: "omit",
      });
      return response.ok;
    } catch {
      return false;
    }
  }

  return { createClientErrorPayload, normalizeClientErrorSource, normalizeClientErrorStack, reportClientError };
}

function encodeReport(payload: ClientErrorPayload, settings: ClientErrorOptions, diagnostics: unknown): string {
  const encode = (more: Partial<ClientErrorPost> = {}) =>
    new URLSearchParams(
      Object.entries({
        ...payload,
        app_version: clipUtf8Text(settings.appVersion, 40),
        build_medium: clipUtf8Text(settings.buildMedium, 30),
        ...more,
      }).map(([field, value]) => [field, String(value)]),
    ).toString();

  const full = encode();
  const shortened = full.length > MAX_BODY_LENGTH ? { stack: "" } : {};
  const startup_diagnostics = startupDiagnosticsText(diagnostics);
  const extended = startup_diagnostics ? encode({ ...shortened, startup_diagnostics }) : "";
  return extended && extended.length <= MAX_BODY_LENGTH ? extended : encode(shortened);
}

/** Whether an error isn't worth reporting: a canceled request, or a storage that the user has blocked or filled. */
function isNoise({ error, message }: ClientErrorReport): boolean {
  if (read(error, "code") === REQUEST_CANCELED) return true;
  const failure = validStorageFailure(read(error, "storageFailure"));
  if (failure) return failure.backend === "localStorage" && failure.reason !== "unexpected";

  const name = readText(error, "name");
  const messages = [message ?? "", typeof error === "string" ? error : readText(error, "message")];
  if (isQuotaException(name) || messages.some((text) => QUOTA_MESSAGE.test(text))) return true;
  return messages.some(
    (text) =>
      (name === "SecurityError" || SECURITY_MESSAGE.test(text)) &&
      /localStorage|sessionStorage/.test(text) &&
      STORAGE_DENIED.test(text),
  );
}

/** Describes which storage operation has failed. */
function storageLabel(error: unknown): string {
  const failure = validStorageFailure(read(error, "storageFailure"));
  if (!failure) return "";
  const page =
    typeof window === "undefined"
      ? ""
      : `, framed: ${window !== window.top}, secure: ${window.isSecureContext === true}`;
  return `[Storage: ${failure.backend} ${failure.operation} ${failure.reason}, ${failure.exception}${page}] `;
}

function stackOf({ error, stack }: ClientErrorReport): string {
  return stack || readText(error, "stack");
}

/** A property of a thrown value. It may be missing, and reading it may throw. */
function read(error: unknown, member: string): unknown {
  try {
    return (error as Record<string, unknown> | null | undefined)?.[member];
  } catch {
    return undefined;
  }
}

function readText(error: unknown, member: "name" | "message" | "stack"): string {
  const value = read(error, member);
  return typeof value === "string" ? value : "";
}

function position(value: unknown): number {
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? 0 : Math.min(99_999_999, Math.max(0, number));
}
