/** What others may use of `local-server/accounts/`. */
export { accountProcedures } from "./account.ts";
export { approvalProcedureAt, approvalProcedures } from "./approvals.ts";
export { emailLoginProcedures } from "./email-login.ts";
export { loginCodeProcedures } from "./login-code.ts";
export { signInProcedures } from "./sign-in.ts";
