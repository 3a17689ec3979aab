/** Values that apps store in an account, by name and separately for each app */
import { type Handlers, malformed } from "../call/index.ts";
import { write } from "../write/index.ts";

const KEY_LENGTH = 200;
const VALUE_LENGTH = 1024 * 1024;
/** Per request. Storing half a million would block the server for seconds. */
const MAX_VALUES = 1000;

function requireKey(key: string): string {
  if (!key || key.length > KEY_LENGTH) throw malformed();
  return key;
}

export const appDataProcedures = {
  app_data_get({ app_key, data_keys }, { account, database }) {
    const rows = database.all<{ data_key: string; value: string }>(
      "SELECT data_key, value FROM app_data WHERE account = ? AND app_key = ?",
      account.id,
      requireKey(app_key),
    );
    const wanted = new Set(data_keys.split(","));
    const found = rows.filter(({ data_key }) => wanted.has(data_key));
    return {
      success: "true",
      list: Object.fromEntries(found.map(({ data_key, value }) => [data_key, JSON.parse(value)])),
    };
  },

  app_data_set({ app_key, data: value }, call) {
    return write(call, ({ database, account }) => {
      requireKey(app_key);
      if (typeof value !== "object" || value === null || Array.isArray(value)) throw malformed();
      const entries = Object.entries(value);
      if (entries.length > MAX_VALUES) throw malformed();
      for (const [key, entry] of entries) {
        const text = JSON.stringify(entry);
        if (text.length > VALUE_LENGTH) throw malformed();
        database.run(
          `INSERT INTO app_data (account, app_key, data_key, value) VALUES (?, ?, ?, ?)
           ON CONFLICT DO UPDATE SET value = excluded.value`,
          account.id,
          app_key,
          requireKey(key),
          text,
        );
      }
      return { value: value as Record<string, unknown> };
    });
  },
} satisfies Partial<Handlers>;
