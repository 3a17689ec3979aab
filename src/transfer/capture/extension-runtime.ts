/**
 * The access to our browser extension. A page of the extension has its runtime; there is none in the desktop
 * application and on our own site. The bridge uses the extension only through this module.
 */

interface MessageSender {
  id?: string;
  /** The page that has sent it. A worker may have none. */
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

/** Firefox has its own namespace for extensions; all others share one. */
export const isFirefox: boolean = namespaces.browser !== undefined;
export const isChrome: boolean = !isFirefox;

function namespace(): ExtensionNamespace | undefined {
  return namespaces.browser ?? namespaces.chrome;
}

/** The extension's runtime, if this page belongs to the extension. Only then does it have an id. */
export function extensionRuntime(): ExtensionRuntime | undefined {
  const runtime = namespace()?.runtime;
  return runtime?.id ? runtime : undefined;
}

/** Sends a message to the extension's background worker, and resolves with its answer. */
export async function sendExtensionMessage(message: { action: string; [field: string]: unknown }): Promise<unknown> {
  const runtime = extensionRuntime();
  if (!runtime) throw new Error("This page has no browser extension.");
  return runtime.sendMessage(message);
}

/**
 * Listens to messages of the extension until the signal aborts. Messages from its scripts in other pages are ignored,
 * because a malicious page could send them.
 */
export function onExtensionMessage(listener: (message: unknown) => void, signal: AbortSignal): void {
  const runtime = extensionRuntime();
  if (!runtime) return;
  const own = runtime.getURL("");
  const handleMessage: MessageListener = (message, { id, url }) => {
    if (id === runtime.id && (!url || url.startsWith(own))) listener(message);
  };
  runtime.onMessage.addListener(handleMessage);
  signal.addEventListener("abort", () => runtime.onMessage.removeListener(handleMessage), { once: true });
}

/** Opens an address in a new tab. */
export async function openTab(url: string): Promise<void> {
  await namespace()?.tabs?.create({ url });
}
