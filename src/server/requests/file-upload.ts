/**
 * Uploads a file: lets the user choose it, prepares it with a function of the caller, shrinks pictures, and sends it as
 * a multipart form through `request`.
 */
import { ICON_TYPES } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { type QChain, q } from "../../core/q/index.ts";
import { pickFile } from "../../core/ui/index.ts";
import { request } from "./request.ts";
import type { PostFields, RequestParams } from "./request-params.ts";
import { reportFailure, requestServices } from "./request-services.ts";

type Awaitable<Value> = Value | Promise<Value>;

export interface UploadParams<Answer = unknown> extends RequestParams<Answer> {
  /** The types that the file dialog offers, as in an `accept` attribute */
  accept?: string;
  /** Sent instead of asking the user for a file */
  file?: File;
  /** Replaces the scaling. Returning nothing cancels the upload. */
  prepareFile?(file: File): Awaitable<Blob | null | undefined>;
  /** Makes the last change to the file, such as encrypting it. Returning null cancels the upload. */
  postProcessFile?(body: Blob): Awaitable<Blob | null>;
  /** Called just before sending. False cancels the upload. */
  canUpload?(): Awaitable<boolean>;
  /** Called with the file before it is sent, with the chain of the clicked element as `this` */
  selected?(this: QChain<EventTarget>, file: File, event?: Event): unknown;
  /** Scales larger pictures down so that their longer side has this many pixels */
  maxSize?: number;
}

/** The server's names for file types that differ from the second half of the media type */
const TYPE_WORDS: Record<string, string> = {
  ...Object.fromEntries(Object.entries(ICON_TYPES).map(([word, type]) => [type, word])),
  "image/vnd.microsoft.icon": "ico",
  "image/vnd.wap.wbmp": "wbmp",
  "image/x-xbitmap": "xbm",
};

/** Uploads the given file, or one that the user chooses. The callbacks report the result. */
export function fileUpload(this: unknown, given: UploadParams, event?: Event): void {
  const options = { ...given, post: { ...given.post } };
  // Until the upload is ready to be sent, closing the screen cancels it.
  requestServices().prepareBookmarkRequest?.(options, { prepared: false });
  upload(options, this, event)
    .catch((error) => {
      if (codeOf(error) !== REQUEST_CANCELED) reportFailure("The upload failed:", error);
    })
    .finally(() => options.accountSave?.finish());
}

async function upload(options: UploadParams, context: unknown, event?: Event): Promise<void> {
  const { accept, accountSave: guard, maxSize } = options;
  const file = options.file ?? (await pickFile({ accept }))[0];
  if (!file) return;
  guard?.requireCurrent();
  let body = await (options.prepareFile ? options.prepareFile(file) : scalePicture(file, maxSize));
  guard?.requireCurrent();
  if (!body) return;
  const { type } = body;
  if (options.postProcessFile) {
    body = await options.postProcessFile(body);
    guard?.requireCurrent();
    if (!body) return;
  }

  const formData = new FormData();
  formData.append("file", body);
  formData.append("file_type", TYPE_WORDS[type] ?? type.split("/")[1] ?? "");
  options.selected?.call(q(event?.target), file, event);
  appendFields(formData, options.post);
  if (options.canUpload && !(await options.canUpload())) return;
  guard?.markPrepared();
  // Uses the current options, because `prepareFile` may have replaced callbacks.
  await request.call(context, { cross: true, ...options, post: undefined, formData });
}

/** Uploads a file that the user chooses, unchanged. */
export async function uploadFileByForm(this: unknown, { post, selected, ...options }: UploadParams): Promise<void> {
  const [file] = await pickFile({ accept: options.accept });
  if (!file) return;
  const formData = new FormData();
  formData.append("file", file);
  selected?.call(q(undefined), file);
  appendFields(formData, post);
  await request.call(this, { cross: true, ...options, formData });
}

function appendFields(formData: FormData, post: PostFields = {}): void {
  for (const [name, field] of Object.entries(post)) {
    const value = typeof field === "function" ? field() : field;
    if (value !== null && value !== undefined) formData.append(name, String(value));
  }
}

/**
 * Returns the picture scaled down to the limit, in its own format if the browser can write it. Rejects if the file
 * isn't a picture.
 */
async function scalePicture(file: File, limit = 0): Promise<Blob> {
  if (!limit || !file.type.startsWith("image/")) return file;
  const picture = new Image();
  picture.src = URL.createObjectURL(file);
  try {
    await picture.decode();
    const { naturalHeight, naturalWidth } = picture;
    const longer = Math.max(naturalWidth, naturalHeight);
    const sizeOf = (side: number) => (longer > limit ? Math.max(1, Math.trunc((side * limit) / longer)) : side);
    const canvas = document.createElement("canvas");
    canvas.width = sizeOf(naturalWidth);
    canvas.height = sizeOf(naturalHeight);
    canvas.getContext("2d")?.drawImage(picture, 0, 0, canvas.width, canvas.height);
    const scaled = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, file.type));
    if (!scaled) throw new Error("The picture could not be scaled.");
    return scaled;
  } finally {
    URL.revokeObjectURL(picture.src);
  }
}
