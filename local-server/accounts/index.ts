/** Registering, signing in and out, and everything else that concerns an account itself */
export { accountProcedures } from "./account.ts";
export { approvalProcedureAt, approvalProcedures } from "./approvals.ts";
export { deviceCodeProcedures } from "./device-codes.ts";
export { emailLoginProcedures } from "./email-login.ts";
export { loginCodeProcedures } from "./login-code.ts";
export { addNotification, NOTIFICATION_LIFE, notificationProcedures } from "./notifications.ts";
export { recoveryProcedureAt, recoveryProcedures } from "./recovery.ts";
export { finishRemovals, removalProcedures } from "./removal.ts";
export { signInProcedures } from "./sign-in.ts";
