/** Writes to accounts, which can be repeated safely */
export { forgetAnswers } from "./remembered-writes.ts";
export { beginChange, type Change, refuseWhileConverting, repeatedAnswer, write } from "./write.ts";
