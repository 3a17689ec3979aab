/** What others may use of `src/documents/locks/`. */
export { SectionLockSession } from "./section-lock-session.ts";
