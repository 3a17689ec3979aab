/** Requests of the main process itself, which the update engine sends. */
import { EventEmitter } from "node:events";
import { type ClientRequest, request as httpRequest, type IncomingMessage, type RequestOptions } from "node:http";
import { request as httpsRequest } from "node:https";

type NetRequestOptions = RequestOptions & { url?: string; redirect?: "follow" | "error" | "manual" };

/** A request with Electron's interface, based on Node's client. Redirects are followed by default. */
class NetRequest extends EventEmitter {
  readonly #options: NetRequestOptions;
  readonly #headers: Record<string, string> = {};
  readonly #body: Buffer[] = [];
  #address: URL;
  #current: ClientRequest | undefined;
  #redirects = 0;
  #followed = false;
  #aborted = false;

  constructor(options: NetRequestOptions | string) {
    super();
    this.#options = typeof options === "string" ? { url: options } : options;
    const { url, protocol = "https:", hostname, host, port, path = "/" } = this.#options;
    this.#address = new URL(url ?? `${protocol}//${hostname ?? host}${port ? `:${port}` : ""}${path}`);
    for (const [name, value] of Object.entries(this.#options.headers ?? {})) this.setHeader(name, String(value));
  }

  setHeader(name: string, value: string): void {
    this.#headers[name.toLowerCase()] = value;
  }

  removeHeader(name: string): void {
    delete this.#headers[name.toLowerCase()];
  }

  write(chunk: Buffer | string): void {
    this.#body.push(Buffer.from(chunk));
  }

  end(chunk?: Buffer | string): this {
    if (chunk) this.write(chunk);
    this.#send();
    return this;
  }

  abort(): void {
    this.#aborted = true;
    this.#current?.destroy();
    this.emit("abort");
  }

  /** Follows a redirect. Call this in the "redirect" event if redirects aren't followed automatically. */
  followRedirect(): void {
    this.#followed = true;
  }

  #send(): void {
    const open = this.#address.protocol === "http:" ? httpRequest : httpsRequest;
    const { method = "GET" } = this.#options;
    const request = open(this.#address, { method, headers: this.#headers }, (response) => this.#receive(response));
    this.#current = request;
    request.on("error", (error) => this.emit("error", error));
    request.on("close", () => this.emit("close"));
    request.end(Buffer.concat(this.#body));
  }

  #receive(response: IncomingMessage): void {
    const { statusCode = 0, headers } = response;
    if (statusCode < 300 || statusCode >= 400 || !headers.location) {
      this.emit("response", response);
      return;
    }
    response.resume();
    const target = new URL(headers.location, this.#address);
    this.#followed = (this.#options.redirect ?? "follow") === "follow";
    this.emit("redirect", statusCode, this.#options.method ?? "GET", target.href, headers);
    // A listener that aborts the request sends its own instead.
    if (this.#aborted) return;
    if (!this.#followed || ++this.#redirects > 20) {
      this.emit("error", new Error(`The redirect to ${target.origin} was not followed.`));
      return;
    }
    if (target.origin !== this.#address.origin) this.removeHeader("authorization");
    this.#address = target;
    this.#send();
  }
}

export const net = {
  request: (options: NetRequestOptions | string): NetRequest => new NetRequest(options),
};
