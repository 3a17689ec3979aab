/** Answers that already consist of bytes: pictures, and JSON that SQLite has partly created */
/** Larger answers aren't concatenated, because that would delay other requests. */
const LARGE = 1024 * 1024;

export class RawAnswer {
  readonly pieces: readonly Uint8Array[];
  readonly type: string;

  constructor(pieces: readonly Uint8Array[], type = "application/json") {
    this.pieces = pieces;
    this.type = type;
  }

  /** The body of the response */
  get body(): Uint8Array<ArrayBuffer> | ReadableStream<Uint8Array> {
    const size = this.pieces.reduce((sum, piece) => sum + piece.length, 0);
    if (size < LARGE) return Buffer.concat(this.pieces);
    const pieces = this.pieces.values();
    return new ReadableStream({
      pull(controller) {
        const { done, value } = pieces.next();
        if (done) controller.close();
        else controller.enqueue(value);
      },
    });
  }
}

/**
 * Adds a field to an answer whose value is given as pieces of JSON. It may be large, so it is never converted to a
 * string.
 */
export function withJson(answer: object, name: string, pieces: readonly Uint8Array[]): RawAnswer {
  const text = JSON.stringify(answer);
  const start = `${text.slice(0, -1)}${text === "{}" ? "" : ","}${JSON.stringify(name)}:`;
  return new RawAnswer([Buffer.from(start), ...pieces, Buffer.from("}")]);
}
