/** What others may use of `src/themes/apply/`. */
export { changeLook, earlierLook, takeLookSnapshot } from "./change-look.ts";
export { getPrivateThemeSessionKey, isPrivateThemeSessionCurrent } from "./context.ts";
export { followCustomizing, markPrivateThemeCustomized } from "./customized.ts";
export { currentSelection, namesPictureElsewhere } from "./display-look.ts";
export type {
  LookChange,
  LookResult,
  LookSnapshot,
  LookStep,
  NewLook,
  ThemeOperationResult,
  ThemeRecoveryResult,
  ThemeSelection,
} from "./look.ts";
export { getPrivateThemeDesktopSettings } from "./window-look.ts";
