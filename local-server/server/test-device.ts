/**
 * For tests: an account server, in memory by default, and devices that send requests like pages of the desktop
 * application.
 */
import { type AnswerOf, APP_ORIGIN, HEADERS, type PostOf, type ProcedureName } from "../../shared/protocol/index.ts";
import { Passwords, TEST_PASSWORD_COST } from "../access/index.ts";
import { Database } from "../database/index.ts";
import { type AccountServer, createServer, type ServerOptions } from "./server.ts";

export const TEST_ADDRESS = "http://127.0.0.1:4790";

export interface TestServer extends AccountServer {
  database: Database;
  /** The server's time, which tests can advance */
  clock: { now: number };
}

export function testServer({
  database = new Database(":memory:"),
  ...options
}: Partial<ServerOptions> = {}): TestServer {
  const clock = { now: Date.UTC(2030, 0, 1) };
  const server = createServer({
    database,
    pages: "",
    print: () => {},
    report: () => {},
    now: () => clock.now,
    lists: true,
    passwords: new Passwords(TEST_PASSWORD_COST),
    ...options,
  });
  return { ...server, database, clock };
}

export class TestDevice {
  token = "";
  /** The IP address that its requests come from */
  address = "192.0.2.1";
  readonly #server: Pick<AccountServer, "fetch">;

  constructor(server: Pick<AccountServer, "fetch">) {
    this.#server = server;
  }

  /** Calls a procedure, at an account's endpoint if a hash is given, and keeps the session in the answer. */
  send(
    name: ProcedureName,
    fields: Record<string, unknown>,
    hash = "",
    endpoint: "bookmarks" | "logout" = "bookmarks",
  ): Promise<Response> {
    return this.sendTo(hash ? `/${endpoint}/index/acc/${hash}` : "/accounts", name, fields);
  }

  /** Calls a procedure at any path. */
  async sendTo(path: string, name: ProcedureName, fields: Record<string, unknown>): Promise<Response> {
    const isUpload = Object.values(fields).some((value) => value instanceof File);
    const form = new FormData();
    form.set("proc", name);
    for (const [field, value] of Object.entries(fields)) {
      if (value !== undefined) form.set(field, value instanceof File ? value : String(value));
    }
    const body = isUpload ? form : new URLSearchParams([...form].map(([field, value]) => [field, String(value)]));
    const headers = { Origin: APP_ORIGIN, [HEADERS.nativeSession]: "1", [HEADERS.session]: this.token };
    const connection = { incoming: { socket: { destroy() {}, remoteAddress: this.address } } };
    const request = new Request(TEST_ADDRESS + path, { method: "POST", body, headers });
    const response = await this.#server.fetch(request, connection);
    this.token = response.headers.get(HEADERS.session) ?? this.token;
    return response;
  }

  async post<Name extends ProcedureName>(name: Name, fields: PostOf<Name>, hash = ""): Promise<AnswerOf<Name>> {
    return (await this.send(name, { ...fields }, hash)).json() as Promise<AnswerOf<Name>>;
  }

  /** Calls a procedure at any path, such as that of a public collection. */
  async postTo<Name extends ProcedureName>(path: string, name: Name, fields: PostOf<Name>): Promise<AnswerOf<Name>> {
    return (await this.sendTo(path, name, { ...fields })).json() as Promise<AnswerOf<Name>>;
  }

  /** Another person with a copy of this device's token */
  copy(): TestDevice {
    return Object.assign(new TestDevice(this.#server), { token: this.token });
  }

  /** Registers an account and returns its hash. */
  async register(name: string): Promise<string> {
    const answer = await this.post("register", { name, email: `${name}@example.org`, pass: `${name}'s password` });
    if (!("hash" in answer)) throw new Error(JSON.stringify(answer));
    return answer.hash;
  }
}
