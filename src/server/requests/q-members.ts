/**
 * Offers the server client as members of `q`, which is how screens reach it. The page entry loads this once; screens
 * with an account also call `installRequestRunner`.
 */
import { plugin, q } from "../../core/q/index.ts";
import { attachAccountSaveGuard } from "./attach-guard.ts";
import { fileUpload, type UploadParams, uploadFileByForm } from "./file-upload.ts";
import { arequest, irequest } from "./request-runner.ts";

const members = { arequest, fileUpload, irequest, prepareBookmarkRequest: attachAccountSaveGuard, uploadFileByForm };
type ServerMembers = typeof members;

declare module "../../core/q/index.ts" {
  interface QChain<Entry> {
    /** Uploads a file, which the user picks unless it is given, at each click on an entry. */
    fileUpload<Answer>(options: UploadParams<Answer>): this;
  }
  interface QStatic extends ServerMembers {}
}

Object.assign(q, members);

plugin("fileUpload", function (options) {
  return this.bind("click.fileUpload", (event) => {
    event.preventDefault();
    fileUpload.call(this, options, event);
  });
});
