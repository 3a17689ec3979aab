/** What others may use of `local-server/write/`. */
export { type Change, repeatedAnswer, write } from "./write.ts";
