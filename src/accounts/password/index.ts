/** What others may use of `src/accounts/password/`. */
export { askPassword, type PasswordQuestion, type Refusal } from "./ask-password.ts";
