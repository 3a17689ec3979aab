/** The part of a theme that a public collection can use: the look of its page, but not of a window */
import { SHARED_LOOK } from "../../../shared/protocol/index.ts";
import { createThemeIssue, type ThemeDisplayKey, type ThemeSettingsUpdates } from "../file/index.ts";

const isShared = (key: string) => SHARED_LOOK.some((shared) => shared === key);

/**
 * The changes without those that don't apply to a collection. A warning contains the number of omitted window settings.
 */
export function restrictUpdatesToPublicDisplay(conversion: ThemeSettingsUpdates): ThemeSettingsUpdates {
  if (!conversion.ok) return conversion;
  const { assets, desktop, display } = conversion.updates;
  const warnings = [...conversion.warnings];
  const count = Object.keys(desktop.set).length + desktop.delete.length;
  if (count) {
    const message = "Collections have no window: these values are left out.";
    const [code, field] = ["THEME_PUBLIC_DESKTOP_SKIPPED", "theme.desktop"];
    const issue = createThemeIssue(code, field, message, "display values only", undefined, "warning");
    warnings.push({ ...issue, received: `desktop values (${count})` });
  }
  const set = Object.fromEntries(Object.entries(display.set).filter(([key]) => isShared(key)));
  const dropped: ThemeDisplayKey[] = [...new Set(display.delete)].filter(isShared);
  const nothing = { set: {}, delete: [] };
  return {
    ...conversion,
    updates: { target: "public", display: { set, delete: dropped }, desktop: nothing, assets: assets ?? {} },
    warnings,
  };
}
