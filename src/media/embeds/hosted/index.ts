/** Players that the desktop application runs in hidden windows */
export { hostedProvider } from "./hosted-provider.ts";
