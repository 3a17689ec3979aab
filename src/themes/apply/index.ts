/** What others may use of `src/themes/apply/`. */
export { changeLook } from "./change-look.ts";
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
