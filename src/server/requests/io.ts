/** `io`, which saves a field when the user has changed it and leaves it. */
import { plugin, q } from "../../core/q/index.ts";
import { registerUnsaved } from "../state/index.ts";
import { isRefused } from "./account-request.ts";
import type { PostFields } from "./request-params.ts";
import { arequest } from "./request-runner.ts";

export interface FieldPostOptions {
  /** The address to post to */
  post: string;
  /** Don't save an empty text, but restore the last one */
  required?: boolean;
  /** Posted with every value, which is the field `value` */
  out?: PostFields;
}

declare module "../../core/q/index.ts" {
  interface QChain<Entry> {
    /**
     * Posts the value of each field after a change. The user is told if that fails; leaving the field again retries.
     */
    io(options: FieldPostOptions): this;
  }
}

/** Adds `io` to chains. */
export function installFieldPosts(): void {
  plugin("io", function ({ out, post: url, required }) {
    this.each((_index, element) => {
      const field = element as HTMLInputElement;
      let saved = field.value;
      const isChanged = () => field.value !== saved && (!required || field.value.trim() !== "");
      const save = async () => {
        if (!isChanged()) return;
        const { value } = field;
        const previous = saved;
        saved = value;
        const restore = () => {
          if (saved === value) saved = previous;
        };
        await arequest({
          url,
          sync: "user",
          post: { ...out, value },
          failureCategory: "bookmark-save",
          success: (answer) => isRefused(answer) && restore(),
          failure: restore,
        });
      };
      q(field).bind("change.io blur.io", () => {
        if (required && !field.value.trim()) field.value = saved;
        else void save();
      });
      const drop = () => {
        saved = field.value;
      };
      const left = new AbortController();
      registerUnsaved({ count: () => Number(isChanged()), save, drop }, left.signal);
      document.body.addEventListener("unload", () => left.abort(), { once: true });
    });
    return this;
  });
}
