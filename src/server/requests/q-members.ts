/** Offers the server client as members of `q`, which is how screens reach it. */
import { inTurn, plugin, q } from "../../core/q/index.ts";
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
    /** Sends a request in its turn, with the chain as `this` of its callbacks. */
    request<Answer>(params: RequestParams<Answer>): this;
    /** Uploads a file, which the user picks unless it is given, at each click on an entry. */
    fileUpload<Answer>(options: UploadParams<Answer>): this;
  }
  interface QStatic extends ServerMembers {}
}

/** Adds them. The page entry does so once; screens with an account also call `installRequestRunner`. */
export function installServerMembers(): void {
  Object.assign(q, members);
  plugin(
    "request",
    function (params) {
      void request.call(this, params);
      return this;
    },
    inTurn,
  );
  plugin("fileUpload", function (options) {
    return this.bind("click.fileUpload", (event) => {
      event.preventDefault();
      fileUpload.call(this, options, event);
    });
  });
  installFieldPosts();
}
