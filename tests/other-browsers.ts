/** Opens pages in WebKit, the engine of Safari, and in Firefox, which Playwright can only drive in its own versions. */
import { once } from "node:events";
import { existsSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { type AddressInfo, connect, createServer } from "node:net";
import { join } from "node:path";
import { vi } from "vitest";
import { start } from "../scripts/processes.ts";

/**
 * The same two operations for both browsers, so that tests needn't know which protocol is behind
 * them.
 */
interface OpenBrowser {
  open(url: string): Promise<unknown>;
  /** Runs the body of a function in the page. */
  run(script: string): Promise<unknown>;
}

interface OtherBrowser {
  name: string;
  isInstalled: boolean;
  /** Starts the browser with an empty profile in this folder. `endAll` ends it. */
  startBrowser(folder: string): Promise<OpenBrowser>;
}

const WEBKIT = "/usr/bin/WebKitWebDriver";
const SCREEN = "/usr/bin/Xvfb";
const FIREFOX = "/usr/bin/firefox-esr";

/**
 * The paths are checked once, when this module is loaded, because tests decide while they are
 * being defined whether to skip.
 */
export const OTHER_BROWSERS: readonly OtherBrowser[] = [
  { name: "WebKit", isInstalled: existsSync(WEBKIT) && existsSync(SCREEN), startBrowser: startWebKit },
  { name: "Firefox", isInstalled: existsSync(FIREFOX), startBrowser: startFirefox },
];

/**
 * Port 0 lets the system choose. The number is read before closing, because a closed server has no
 * address any more.
 */
async function freePort(): Promise<number> {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

async function startWebKit(folder: string): Promise<OpenBrowser> {
  // With `-displayfd 1`, Xvfb chooses an unused display and writes its number to standard output
  // once it is ready. Waiting for that output therefore also waits for the screen. The number ends
  // with a line break, so "1\n" has to be trimmed to give ":1".
  const screen = start(SCREEN, ["-displayfd", "1", "-screen", "0", "1600x900x24"], {
    stdio: ["ignore", "pipe", "ignore"],
  });
  const [number] = await once(screen.stdout!, "data");
  const env = { ...process.env, HOME: folder, DISPLAY: `:${String(number).trim()}`, WAYLAND_DISPLAY: "" };
  const port = await freePort();
  start(WEBKIT, [`--port=${port}`], { stdio: "ignore", env });
  // WebDriver wraps results and errors alike in `value`, so the HTTP status decides whether it is
  // returned or its message thrown.
  const send = async (path: string, body: unknown) => {
    const request = { method: "POST", body: JSON.stringify(body) };
    const answer = await fetch(`http://127.0.0.1:${port}/session${path}`, request);
    const { value } = (await answer.json()) as { value: { message: string; sessionId: string } };
    if (!answer.ok) throw new Error(value.message);
    return value;
  };
  // The driver may not listen yet right after its start, so the first request is repeated until it
  // succeeds.
  const { sessionId } = await vi.waitFor(() => send("", { capabilities: {} }));
  return {
    open: (url) => send(`/${sessionId}/url`, { url }),
    run: (script) => send(`/${sessionId}/execute/sync`, { script, args: [] }),
  };
}

/** Without another program, Firefox accepts the commands of WebDriver only through its own protocol, Marionette. */
async function startFirefox(folder: string): Promise<OpenBrowser> {
  const port = await freePort();
  // Firefox reads this file only while starting, so it has to be written before.
  await writeFile(join(folder, "user.js"), `user_pref("marionette.port", ${port});`);
  start(FIREFOX, ["--headless", "--marionette", "--profile", folder], { stdio: "ignore" });
  // Each attempt needs a new socket, because one whose connection was refused stays closed.
  const socket = await vi.waitFor(async () => {
    const connection = connect(port, "127.0.0.1");
    await once(connection, "connect");
    return connection;
  });
  // A single reader for the whole connection: it keeps bytes of incomplete messages between calls.
  const messages = readMessages(socket);
  // A greeting
  await messages.next();
  const send = async (command: string, fields: object) => {
    // All commands carry the same id, so an answer belongs to a command by order alone. Writing
    // and asking for the next message happen without a pause between them, which keeps both in
    // step.
    const text = JSON.stringify([0, 0, `WebDriver:${command}`, fields]);
    // The length counts bytes, not characters: "é" counts as two.
    socket.write(`${Buffer.byteLength(text)}:${text}`);
    const [, , error, result] = (await messages.next()).value as [0, 0, Error | null, { value: unknown }];
    if (error) throw new Error(error.message);
    return result.value;
  };
  // Has to come first, since the other commands need a session.
  await send("NewSession", {});
  return { open: (url) => send("Navigate", { url }), run: (script) => send("ExecuteScript", { script, args: [] }) };
}

/** Each message is a JSON text after its length and a colon. */
async function* readMessages(parts: AsyncIterable<Buffer>): AsyncGenerator<unknown, never> {
  let received = Buffer.alloc(0);
  for await (const part of parts) {
    received = Buffer.concat([received, part]);
    // Zero as long as no colon has arrived. For "5:[1,2", `from` is 2 and `to` is 7, but only 6
    // bytes are there, so the loop waits for the closing bracket.
    const from = received.indexOf(":") + 1;
    const to = from + Number(received.subarray(0, from - 1));
    if (!from || received.length < to) continue;
    yield JSON.parse(String(received.subarray(from, to)));
    received = received.subarray(to);
  }
  // Makes a command that still waits fail when the connection ends, instead of receiving no
  // message.
  throw new Error("Firefox has ended.");
}
