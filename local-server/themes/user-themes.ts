/** The themes that accounts have saved. Their files aren't checked here, but when they are used. */
import { MAX_USER_THEMES, type UserThemeManifestRecord, type UserThemeRecord } from "../../shared/protocol/index.ts";
import { type Handlers, malformed, Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { type Change, write } from "../write/index.ts";

const ID = /^[a-z\d-]{1,64}$/;
/** A theme file as text */
const FILE = /^dovenix-theme\+gzip;base64,[A-Za-z\d+/]+={0,2}$/;
const PREVIEW = /^data:image\/(?:jpeg|png|webp);base64,[A-Za-z\d+/]+={0,2}$/;

interface Row {
  id: string;
  name: string;
  fileBytes: number;
  previewDataUrl: string;
  saved: number;
}

function recordOf({ saved: _saved, ...row }: Row): UserThemeRecord {
  return { ...row, description: "", fileName: `${row.id}.dnv` };
}

/** Never contains the files, because each change sends the whole list to all windows. */
function manifestOf(database: Database, account: number): UserThemeManifestRecord {
  const rows = database.all<Row>(
    `SELECT id, name, length(file) AS fileBytes, preview AS previewDataUrl, saved
     FROM user_theme WHERE account = ? ORDER BY place`,
    account,
  );
  const last = Math.max(0, ...rows.map(({ saved }) => saved));
  return { version: 1, updatedAt: last ? new Date(last).toISOString() : "", themes: rows.map(recordOf) };
}

function gone(): Refusal {
  return new Refusal({ error: "[[This theme is no longer in My Themes. =thugon]]", code: "no_theme" });
}

/** Sends the new list to all windows. */
function announce(change: Change): UserThemeManifestRecord {
  const manifest = manifestOf(change.database, change.account.id);
  const value = JSON.stringify(manifest);
  change.log({ event_action: "edit", table: "users", key: "user_theme_manifest", value });
  return manifest;
}

/** Returns the answer to a change of one theme. */
function changed(change: Change, id: string) {
  const manifest = announce(change);
  const theme = manifest.themes.find((each) => each.id === id);
  if (!theme) throw gone();
  return { theme, manifest };
}

function readName(text: string): string {
  const name = text.trim();
  if (!name) throw malformed();
  return name;
}

export const userThemeProcedures = {
  user_theme_list: (_fields, { account, database }) => ({
    success: "true",
    manifest: manifestOf(database, account.id),
  }),

  user_theme_save({ name, preview_data_url: preview, theme_file: file, theme_id: id }, call) {
    if (!ID.test(id) || !FILE.test(file) || (preview && !PREVIEW.test(preview))) {
      throw new Refusal({ error: "[[This theme can’t be saved. =thusav]]", code: "no_theme" });
    }
    return write(call, (change) => {
      const { account, database, now } = change;
      database.run(
        `INSERT INTO user_theme (account, id, name, file, preview, saved) VALUES (?, ?, ?, ?, ?, ?)
         ON CONFLICT (account, id) DO UPDATE SET
           name = excluded.name, file = excluded.file, preview = excluded.preview, saved = excluded.saved`,
        ...[account.id, id, readName(name), file, preview, now],
      );
      const answer = changed(change, id);
      if (answer.manifest.themes.length <= MAX_USER_THEMES) return answer;
      const error = "[[You can keep twelve themes. Delete one before you save another. =thumax]]";
      throw new Refusal({ error, code: "too_many_themes" });
    });
  },

  user_theme_rename({ name, theme_id: id }, call) {
    return write(call, (change) => {
      const { account, database, now } = change;
      const values = [readName(name), now, account.id, id];
      database.run("UPDATE user_theme SET name = ?, saved = ? WHERE account = ? AND id = ?", ...values);
      return changed(change, id);
    });
  },

  /** Also succeeds if the theme has already been deleted. */
  user_theme_delete({ theme_id: id }, call) {
    return write(call, (change) => {
      change.database.run("DELETE FROM user_theme WHERE account = ? AND id = ?", change.account.id, id);
      return { deleted_theme_id: id, manifest: announce(change) };
    });
  },

  user_theme_load({ theme_id: id }, { account, database }) {
    const theme = manifestOf(database, account.id).themes.find((each) => each.id === id);
    const sql = "SELECT file FROM user_theme WHERE account = ? AND id = ?";
    const file = database.one<{ file: string }>(sql, account.id, id)?.file;
    if (!theme || file === undefined) throw gone();
    return { success: "true", theme, theme_file: file };
  },
} satisfies Partial<Handlers>;
