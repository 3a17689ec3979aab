/**
 * Chromium's debugging pipe. No port is opened, and Chromium ends automatically when the pipe breaks, however this
 * process ends. Both clients, the runtime and a test, have their own browser session.
 */
import type { Readable, Writable } from "node:stream";
import type { ConnectOverCDPTransport } from "playwright";

interface Message {
  id?: number;
  method?: string;
  params?: { sessionId?: string };
  sessionId?: string;
  result?: { sessionId?: string };
}

interface Client extends ConnectOverCDPTransport {
  /** The browser session, which the client believes to be the root of the connection */
  session: string;
}

export class DebuggingPipe {
  readonly #input: Writable;
  /** The client of each session: its browser session, and all page sessions that were opened from it */
  readonly #sessions = new Map<string, Client>();
  readonly #connecting = new Map<number, (session: string) => void>();
  #lastId = 0;
  #closed = false;

  constructor(input: Writable, output: Readable) {
    this.#input = input;
    // Writing after Chromium has ended isn't an error here, because its end is reported elsewhere.
    input.on("error", () => {});
    let rest = "";
    output.setEncoding("utf8").on("data", (text: string) => {
      const messages = (rest + text).split("\0");
      rest = messages.pop() ?? "";
      // One message at a time, because Playwright has to process each one before it receives the next.
      for (const message of messages) setImmediate(() => this.#receive(JSON.parse(message)));
    });
    output.on("close", () => {
      this.#closed = true;
      for (const client of new Set(this.#sessions.values())) client.onclose?.("Chromium has ended.");
    });
  }

  /** Whether Chromium and all its pages have ended */
  get isClosed(): boolean {
    return this.#closed;
  }

  /** Opens a browser session and returns the transport through which Playwright uses it. */
  connect(): Promise<ConnectOverCDPTransport> {
    const client: Client = {
      session: "",
      send: (message: Message) => {
        if (message.method === "Emulation.setFocusEmulationEnabled") {
          // Playwright would make every page believe that it is focused and visible, even in a hidden window.
          const { id, sessionId } = message;
          setImmediate(() => client.onmessage?.({ id, sessionId, result: {} }));
        } else this.#write({ ...message, sessionId: message.sessionId ?? client.session });
      },
      close: () => {
        for (const [session, owner] of this.#sessions) if (owner === client) this.#sessions.delete(session);
        this.#write({ id: --this.#lastId, method: "Target.detachFromTarget", params: { sessionId: client.session } });
      },
    };
    return new Promise((resolve) => {
      const id = --this.#lastId;
      this.#connecting.set(id, (session) => {
        client.session = session;
        this.#sessions.set(session, client);
        resolve(client);
      });
      this.#write({ id, method: "Target.attachToBrowserTarget" });
    });
  }

  #write(message: Message): void {
    if (this.#input.writable) this.#input.write(`${JSON.stringify(message)}\0`);
  }

  #receive(message: Message): void {
    const connected = this.#connecting.get(message.id ?? 0);
    if (connected && message.result?.sessionId) {
      this.#connecting.delete(message.id ?? 0);
      connected(message.result.sessionId);
      return;
    }
    const client = this.#sessions.get(message.sessionId ?? "");
    if (!client) return;
    const page = message.params?.sessionId;
    if (page && message.method === "Target.attachedToTarget") this.#sessions.set(page, client);
    if (page && message.method === "Target.detachedFromTarget") this.#sessions.delete(page);
    if (message.sessionId === client.session) delete message.sessionId;
    client.onmessage?.(message);
  }
}
