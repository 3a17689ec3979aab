/**
 * The way to our browser extension. A page of the extension has its runtime; in the desktop application and on our own site there is
 * none. Everything of the extension that the bridge uses goes through here.
 */

interface MessageSender {
  id?: string;
  /** The page that has sent it; a worker may have none. */
  url?: string;
}

type MessageListener = (message: unknown, sender: MessageSender) => void;

export interface ExtensionRuntime {
  readonly id: string;
  sendMessage(message: object): Promise<unknown>;
  getURL(path: string): string;
  onMessage: { addListener(listener: MessageListener): void; removeListener(listener: MessageListener): void };
}

interface ExtensionNamespace {
  runtime?: ExtensionRuntime;
  tabs?: { create(tab: { url: string }): Promise<unknown> };
}

const namespaces = globalThis as { browser?: ExtensionNamespace; chrome?: ExtensionNamespace };

/** Firefox offers its own namespace to extensions; the others share one. */
export const isFirefox: boolean = namespaces.browser !== undefined;
export const isChrome: boolean = !isFirefox;

function namespace(): ExtensionNamespace | undefined {
  return namespaces.browser ?? namespaces.chrome;
}

/** The runtime, if this page belongs to the extension: only there it has an id. */
export function extensionRuntime(): ExtensionRuntime | undefined {
  const runtime = namespace()?.runtime;
  return runtime?.id ? runtime : undefined;
}

/** Sends a message to the extension's background worker, and resolves with its reply. */
export async function sendExtensionMessage(message: { action: string; [field: string]: unknown }): Promise<unknown> {
  const runtime = extensionRuntime();
  if (!runtime) throw new Error("This page has no browser extension.");
  return runtime.sendMessage(message);
}

/**
 * Hears the messages of the extension until the signal ends. What its scripts send from the pages of others doesn't count: whoever has
 * taken over such a page could speak through them.
 */
export function onExtensionMessage(listener: (message: unknown) => void, signal: AbortSignal): void {
  const runtime = extensionRuntime();
  if (!runtime) return;
  const own = runtime.getURL("");
  const hear: MessageListener = (message, { id, url }) => {
    if (id === runtime.id && (!url || url.startsWith(own))) listener(message);
  };
  runtime.onMessage.addListener(hear);
  signal.addEventListener("abort", () => runtime.onMessage.removeListener(hear), { once: true });
}

/** Opens an address in a tab of its own. */
export async function openTab(url: string): Promise<void> {
  await namespace()?.tabs?.create({ url });
}
