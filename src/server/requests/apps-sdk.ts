/**
 * The global `sdk` lets an app store its own settings on the server. An app creates its handle with `sdk.new(key)`. The
 * page that loads this script, as the module `/apps-sdk.js`, provides its request library as `$`.
 */
import type { request } from "./request.ts";
import type { PostFields } from "./request-params.ts";

type Values = Record<string, unknown>;

export interface AppSettings {
  /** Reads one value, or several as a record. */
  get(keys: string | readonly string[], callback?: (value: unknown) => void): void;
  /**
   * Stores a single value or a record of values, and returns what was sent. The callback receives what the server has
   * stored.
   */
  set(key: string, value: unknown, callback?: (stored: unknown) => void): Values;
  set(values: Values, callback?: (stored: unknown) => void): Values;
}

export interface AppHandle {
  readonly settings: AppSettings;
}

/** The part of the page's request library that is used here. `irequest` only exists on pages with an account. */
interface RequestLibrary {
  irequest?: typeof request;
  request: typeof request;
}

declare global {
  var sdk: { new: typeof createAppHandle };
}

const library = (globalThis as unknown as { $: RequestLibrary }).$;
const send = (library.irequest ?? library.request).bind(library);

function post(fields: PostFields, success: (answer: unknown) => void): void {
  void send({
    cross: true,
    post: fields,
    success: (answer: unknown) => success(typeof answer === "string" ? JSON.parse(answer) : answer),
  });
}

/** Returns a handle for the app with this key, or the existing one. */
function createAppHandle(appKey: string, existing?: AppHandle): AppHandle {
  if (existing) return existing;
  const settings: AppSettings = {
    get(keys, callback) {
      post({ proc: "app_data_get", app_key: appKey, data_keys: [keys].flat().join(",") }, (answer) => {
        const { list } = answer as { list?: Values };
        if (list) callback?.(typeof keys === "string" ? list[keys] : list);
      });
    },

    set(keyOrValues: string | Values, second?: unknown, third?: (stored: unknown) => void) {
      const isSingle = typeof keyOrValues === "string";
      const values = isSingle ? { [keyOrValues]: second } : keyOrValues;
      const callback = isSingle ? third : (second as typeof third);
      post({ proc: "app_data_set", app_key: appKey, data: JSON.stringify(values) }, (answer) => {
        const { value } = answer as { value?: Values };
        if (value) callback?.(isSingle ? value[keyOrValues] : value);
      });
      return values;
    },
  };
  return { settings };
}

globalThis.sdk = { new: createAppHandle };
