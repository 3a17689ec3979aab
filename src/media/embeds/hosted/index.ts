/** Players that the desktop application runs in hidden windows, as the media row uses them. */
export { hostedProvider } from "./hosted-provider.ts";
