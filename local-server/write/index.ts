/** What others may use of `local-server/write/`. */
export { forgetAnswers } from "./remembered-writes.ts";
export { beginChange, type Change, refuseWhileConverting, repeatedAnswer, write } from "./write.ts";
