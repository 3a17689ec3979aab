/** What all handlers of procedures have in common: calls, their fields, and refusals */
export type { AccountCall, Call, CollectionCall, Entry, Handler, Handlers, Visit } from "./call.ts";
export { type Named, namedItems, type Post, readCursor, readField, readFields, readLinks } from "./fields.ts";
export { type Mail, Outbox } from "./outbox.ts";
export { RawAnswer, withJson } from "./raw-answer.ts";
export { closedCollection, encryptionChanged, malformed, noSuchCollection, Refusal, tooLong } from "./refusal.ts";
export { LOAD_ANEW, withEvents, withVisibleEvents } from "./with-events.ts";
