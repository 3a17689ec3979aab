/** Offers the server client as members of `q`. Code in this project calls `callProcedure` instead. */
import { alwaysQueued, plugin, q } from "../../core/q/index.ts";
import { attachAccountSaveGuard } from "./attach-guard.ts";
import { fileUpload, type UploadParams, uploadFileByForm } from "./file-upload.ts";
import { installFieldPosts } from "./io.ts";
import { isMaintenanceAnswer, makeRetryMarker, request } from "./request.ts";
import type { RequestParams } from "./request-params.ts";
import { arequest, irequest } from "./request-runner.ts";

const members = {
  arequest,
  fileUpload,
  irequest,
  isMaintenanceAnswer,
  makeRetryMarker,
  prepareBookmarkRequest: attachAccountSaveGuard,
  request,
  uploadFileByForm,
};
type ServerMembers = typeof members;

declare module "../../core/q/index.ts" {
  interface QChain<Entry> {
    /** Sends a request when it is its turn in the chain. `this` in its callbacks is the chain. */
    request<Answer>(params: RequestParams<Answer>): this;
    /** Uploads a file at each click on an element. The user chooses the file unless it is given. */
    fileUpload<Answer>(options: UploadParams<Answer>): this;
  }
  interface QStatic extends ServerMembers {}
}

/**
 * Adds the server client to `q`. The page entry calls this once; screens with an account also call
 * `installRequestRunner`.
 */
export function installServerMembers(): void {
  Object.assign(q, members);
  plugin(
    "request",
    function (params) {
      void request.call(this, params);
      return this;
    },
    alwaysQueued,
  );
  plugin("fileUpload", function (options) {
    return this.bind("click.fileUpload", (event) => {
      event.preventDefault();
      fileUpload.call(this, options, event);
    });
  });
  installFieldPosts();
}
