/** The two ways of opening `<dovenix-theme-picker>`: for choosing a theme, and for showing the progress of a change */
import type { PickableTheme, ThemePickerOptions, ThemePickerResult, ThemeProgress } from "./picker-options.ts";
import { createThemePicker } from "./theme-picker.ts";

/** Lets the user choose a theme. Resolves with their first action. */
export function openFirstRunThemePicker<Theme extends PickableTheme>(
  options: ThemePickerOptions<Theme>,
): Promise<ThemePickerResult<Theme>> {
  return new Promise((resolve) => {
    const picker = createThemePicker<Theme>();
    picker.setPickerOptions({ ...options, resolve });
    picker.open();
  });
}

/** Shows the progress of a change of the look until the caller closes it. The page stays visible. */
export function openThemeApplyProgress(options: { theme?: Pick<PickableTheme, "name"> } = {}): ThemeProgress {
  const picker = createThemePicker();
  picker.setPickerOptions({});
  picker.open();
  picker.renderApplyingState(options.theme);
  return {
    close: () => picker.close(),
    updateProgress: (label, percent) => picker.updateApplyingProgress(label, percent),
  };
}
