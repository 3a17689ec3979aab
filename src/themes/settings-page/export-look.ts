/** Exports the current look as a file. */
import { lang } from "../../core/texts/index.ts";
import { fill, saveFile } from "../../core/ui/index.ts";
import { THEME_MIME_TYPE } from "../file/index.ts";
import type { ThemePageState } from "./page-state.ts";
import { currentLookName } from "./theme-choices.ts";
import { writeCurrentLook } from "./write-look.ts";

/** The file is saved even if its own check has found problems. The report contains them. */
export async function exportCurrentTheme(page: ThemePageState): Promise<void> {
  const signal = page.beginThemeOperation();
  page.resetThemeImportPreview();
  page.setThemeStatus("[[Writing the file... =tspwri]]");
  const { file, fileName, report } = await writeCurrentLook(currentLookName(page.library));
  signal.throwIfAborted();
  page.showThemeDiagnostics(report);
  saveFile(fileName, THEME_MIME_TYPE, file.blob);
  if (report.ok)
    page.setThemeStatus(
      fill(lang("[[The file with your look is ready: {name} =tspexd]]"), { name: fileName }),
      "success",
    );
  else
    page.setThemeStatus(
      "[[The file was saved, but parts of it can’t be read back. The report below says why. =tspexp]]",
      "error",
    );
}
