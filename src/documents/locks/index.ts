/** Locks for sections of documents that several people can edit */
export { SectionLockSession } from "./section-lock-session.ts";
