/** Players that run in hidden windows */
export { audioSource, isHiddenPlayerRun, registerSharedWidgets, sharedWidgetArguments } from "./shared-widgets.ts";
