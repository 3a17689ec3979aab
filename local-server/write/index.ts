/** What others may use of `local-server/write/`. */
export { forgetAnswers } from "./remembered-writes.ts";
export { beginChange, type Change, repeatedAnswer, write } from "./write.ts";
