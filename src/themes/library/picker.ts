/** The two ways to open `<dovenix-theme-picker>`: to choose a theme, and to show how far a change of the look is. */
import type { PickableTheme, ThemePickerOptions, ThemePickerResult, ThemeProgress } from "./picker-options.ts";
import { createThemePicker } from "./theme-picker.ts";

/** Has people choose a theme. Resolves once, with the first thing that they do. */
export function openFirstRunThemePicker<Theme extends PickableTheme>(
  options: ThemePickerOptions<Theme>,
): Promise<ThemePickerResult<Theme>> {
  return new Promise((resolve) => {
    const picker = createThemePicker<Theme>();
    picker.setPickerOptions({ ...options, resolve });
    picker.open();
  });
}

/** Shows how far a change of the look is, until the caller closes it. The page can be seen meanwhile. */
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
