/** What others may use of `local-server/log/`. */
export { eventIdsIn, isInside, logForCollections } from "./collection-log.ts";
export { eventsAfter, type Log, lastSeq, logEvent } from "./event-log.ts";
