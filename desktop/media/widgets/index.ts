/** Players in hidden windows of their own. */
export { audioSource, isHiddenPlayerRun, registerSharedWidgets, sharedWidgetArguments } from "./shared-widgets.ts";
