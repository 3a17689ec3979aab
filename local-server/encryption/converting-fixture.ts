/** For tests: a page that changes its account's encryption, with a cipher that is readable */
import type { StackEntry, StackMap, StackRecord } from "../../shared/bookmarks/index.ts";
import {
  type AnswerOf,
  type ConversionRecord,
  type ConvertedItem,
  EDITABLE_FIELDS,
  type LoadAnswer,
  type PostOf,
  type ProcedureName,
} from "../../shared/protocol/index.ts";
import { open, seal } from "../items/sealed-fixture.ts";
import { TestDevice, type TestServer } from "../server/test-device.ts";

/** In the format that pages create for a key */
export const keyCheck = (letter: string) => `${"0123456789abcdef".repeat(2)}${letter.repeat(126)}==`;

export const PASSWORD = "ada's password";

export function recordsOf(stack: StackMap): StackRecord[] {
  return Object.values(stack).flatMap((children) => Object.values<StackEntry>(children).map(({ 0: record }) => record));
}

/** An item with its texts decrypted */
export function readable(record: StackRecord): StackRecord {
  const texts = EDITABLE_FIELDS.map((field) => [field, open(record[field] ?? "", record.ete_index ?? 0)]);
  return { ...record, ...Object.fromEntries(texts) };
}

export class ConvertingPage {
  readonly device: TestDevice;
  readonly hash: string;
  loaded!: LoadAnswer;
  conversion: ConversionRecord | undefined;

  constructor(device: TestDevice, hash: string) {
    this.device = device;
    this.hash = hash;
  }

  static async register(server: TestServer): Promise<ConvertingPage> {
    const device = new TestDevice(server);
    return new ConvertingPage(device, await device.register("ada"));
  }

  /** Another window of the same account */
  async another(): Promise<ConvertingPage> {
    const page = new ConvertingPage(this.device.copy(), this.hash);
    await page.load();
    return page;
  }

  async post<Name extends ProcedureName>(name: Name, fields: PostOf<Name>): Promise<AnswerOf<Name>> {
    return this.device.post(name, fields, this.hash);
  }

  async load(): Promise<LoadAnswer> {
    this.loaded = (await this.post("load", {})) as LoadAnswer;
    this.conversion = this.loaded.conversion;
    return this.loaded;
  }

  /** All items of the account, decrypted */
  async read(): Promise<StackRecord[]> {
    return recordsOf((await this.load()).stack).map(readable);
  }

  /** Requests the change, and loads the account like a page that was closed immediately afterwards. */
  async switchTo(key: string, more: Partial<PostOf<"endToEndSwitch">> = {}): Promise<AnswerOf<"endToEndSwitch">> {
    const value = key ? "1" : "0";
    const post = { value, password: PASSWORD, ...(key && { key_check: keyCheck(key) }), ...more } as const;
    const answer = await this.post("endToEndSwitch", { sync: this.loaded?.sync ?? 0, ...post });
    await this.load();
    return answer;
  }

  /** The items left to convert, according to this page */
  get left(): StackRecord[] {
    return recordsOf(this.loaded.stack).filter((record) => record.ete_index !== this.loaded.ete_index);
  }

  converted(record: StackRecord): ConvertedItem {
    const { ete_index: generation } = this.loaded;
    const { ete_index = 0, icon, is_url, stack_id } = record;
    const texts = EDITABLE_FIELDS.map((field) => {
      const plain = open(record[field] ?? "", ete_index);
      return [field, generation ? seal(plain, generation) : plain];
    });
    return { stack_id, is_url, icon, ete_index, ...Object.fromEntries(texts) };
  }

  chunk(records: readonly StackRecord[], more: Partial<PostOf<"endToEndConvertChunk">> = {}) {
    return this.post("endToEndConvertChunk", {
      sync: this.loaded.sync,
      conversion_id: this.conversion?.id ?? "",
      chunk: JSON.stringify(records.map((record) => this.converted(record))),
      ete_index: this.loaded.ete_index,
      ...more,
    });
  }

  steer(action: PostOf<"endToEndConversion">["action"], more: Partial<PostOf<"endToEndConversion">> = {}) {
    return this.post("endToEndConversion", { action, conversion_id: this.conversion?.id ?? "", ...more });
  }

  /** Converts one icon. */
  async icon({ icon: marked, stack_id }: StackRecord, more: object = {}): Promise<AnswerOf<"save_icon">> {
    const { ete_index: generation } = this.loaded;
    const answer = await this.device.send("get_icon", { stack_id }, this.hash);
    const isJson = answer.headers.get("content-type")?.includes("json");
    const stored = isJson ? ((await answer.json()) as { text?: string }).text : undefined;
    const by = Number(/^(\d+)\|/.exec(Buffer.from(stored ?? "", "base64").toString())?.[1]);
    const plain = isJson ? open(stored ?? "", by) : await answer.text();
    const file = new File([generation ? seal(plain, generation) : plain], marked);
    const fields = { stack_id, ete_index: generation, conversion_id: this.conversion?.id, file, ...more };
    return (await this.device.send("save_icon", fields, this.hash)).json() as Promise<AnswerOf<"save_icon">>;
  }

  done(more: object = {}) {
    return this.post("endToEndConvertDone", {
      sync: this.loaded.sync,
      conversion_id: this.conversion?.id ?? "",
      boolEncrypt: this.loaded.ete_index ? "1" : "0",
      ...more,
    });
  }

  /** Converts everything that is left, and ends the conversion. */
  async convertAll(): Promise<AnswerOf<"endToEndConvertDone">> {
    const answer = await this.chunk(this.left);
    if (answer.success !== "true") throw new Error(JSON.stringify(answer));
    await this.load();
    for (const record of recordsOf(this.loaded.stack)) if (record.icon.startsWith("!")) await this.icon(record);
    return this.done();
  }
}
