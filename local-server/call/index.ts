/** What all handlers of procedures have in common: calls, their fields, and refusals */
export type { AccountCall, Call, CollectionCall, Entry, Handler, Handlers, Visit } from "./call.ts";
export {
  type Post,
  type ReferencedItems,
  readCursor,
  readField,
  readFields,
  readLinks,
  referencedItems,
} from "./fields.ts";
export { type Mail, Outbox } from "./outbox.ts";
export { RawAnswer, withJson } from "./raw-answer.ts";
export { closedCollection, encryptionChanged, malformed, noSuchCollection, Refusal, tooLong } from "./refusal.ts";
export { REFRESH_REQUIRED, withEvents, withVisibleEvents } from "./with-events.ts";
