/**
 * The manager with a simulated browser extension: `npm run server`, then `npx vite tests/pages/capture`. The panel at
 * the bottom passes on a page, like the extension when the user opens it in a tab. Snapshots are enabled, and contain a
 * script that must not run. `told` contains the messages from the page to the extension.
 */

type Listener = (message: unknown, sender: { id: string }) => void;

const ID = "played-extension";
const listeners = new Set<Listener>();
const told: object[] = [];

const SNAPSHOT = `<!doctype html><title>Was im Schatten wächst</title>
  <body style="font: 18px/1.6 Georgia, serif; max-width: 36em; margin: 4em auto; background: #fffdf6">
  <h1>Was im Schatten wächst</h1><p>Farne, Moos und Geduld. Diese Seite lag auf dem Gerät.</p>
  <p id="proof">Kein Skript ist gelaufen.</p>
  <script>document.querySelector("#proof").textContent = "A script has run!"; top.location = "about:blank"</script>`;

async function answer(message: { action: string; stack_id?: number; user_hash?: string }): Promise<unknown> {
  told.push(message);
  const { AppState } = await import("../../../src/server/state/index.ts");
  AppState.bookmarks.featureFlags!["snapshotFeature"] = true;
  if (message.action !== "getOfflineSnapshot") return undefined;
  const { SnapshotDatabase } = await import("../../../src/transfer/snapshots/snapshot-database.ts");
  const key = `snapshot-${message.user_hash}-${message.stack_id}`;
  await new SnapshotDatabase().set(key, SNAPSHOT);
  return { success: true, key };
}

const runtime = {
  id: ID,
  getURL: (path: string) => new URL(`/${path}`, location.origin).href,
  sendMessage: answer,
  onMessage: {
    addListener: (listener: Listener) => listeners.add(listener),
    removeListener: (listener: Listener) => listeners.delete(listener),
  },
};
const tabs = { create: async ({ url }: { url: string }) => void window.open(url) };
Object.assign(window, { told, chrome: { runtime, tabs } });

/** Returns a tab's icon with this size in pixels. */
function drawIcon(size: number): string {
  const canvas = Object.assign(document.createElement("canvas"), { width: size, height: size });
  const context = canvas.getContext("2d")!;
  context.fillStyle = "#3d7a4e";
  context.fillRect(0, 0, size, size);
  context.fillStyle = "#f3ead2";
  context.fillRect(size * 0.3, size * 0.2, size * 0.4, size * 0.6);
  return canvas.toDataURL();
}

function handOver(url: string): void {
  const icon = { source: "tab-data", icon: drawIcon(32), isInline: true, width: 32, height: 32 };
  const details = {
    url,
    title: "Was im Schatten wächst: Farne, Moos und Geduld",
    metaDescription: "Ein Garten nach Norden, Monat für Monat.",
    metaKeywords: "garten, schatten, farn",
    text: ["farn", "moos", "schatten", "garten"],
    passoff: { iconList: [icon], success: true, passoff: true, arrHostsWithErrors: [] },
  };
  for (const listener of listeners) listener({ type: "capturedPage", details }, { id: ID });
}

const panel = document.createElement("form");
// Elements inside "#essentials" remain when the screen changes.
panel.id = "essentials";
panel.className = "floating";
panel.style.cssText = "position:fixed;inset:auto auto 12px 12px;z-index:20;display:flex;gap:8px;padding:8px;opacity:.9";
const address = document.createElement("input");
address.className = "textInputBox";
address.ariaLabel = "Address";
address.value = "https://garten.example/schatten";
const button = document.createElement("button");
button.className = "button";
button.textContent = "Hand over this page";
panel.append(address, button);
panel.addEventListener("submit", (event) => {
  event.preventDefault();
  handOver(address.value);
});
document.body.append(panel);
