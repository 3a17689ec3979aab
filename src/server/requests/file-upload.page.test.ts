import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { q } from "../../core/q/index.ts";
import { leaveAccount, noted, sent, startAccountTest } from "./account-fixture.ts";
import { fileUpload, type UploadParams } from "./file-upload.ts";
import { installServerMembers } from "./q-members.ts";
import { services } from "./request-fixture.ts";

installServerMembers();

const log: string[] = [];

beforeEach(() => {
  log.length = 0;
  startAccountTest();
});
afterEach(() => void vi.restoreAllMocks());

async function picture(width: number, height: number, type: string): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d")!.fillRect(0, 0, width, height);
  return new File([await canvas.convertToBlob({ type })], "Ada in Rome", { type });
}

/** Uploads a file and returns the posted form when the request has ended. */
async function uploaded(options: UploadParams): Promise<FormData> {
  fileUpload({ ...noted(log, "upload"), ...options });
  await vi.waitFor(() => expect(log).toContain("upload saved"));
  return sent.at(-1)!.init.body as FormData;
}

it.each([
  ["image/png", 3000, 1500, 1000, "png", 1000, 500],
  ["image/jpeg", 500, 2000, 500, "jpg", 125, 500],
  ["image/webp", 2000, 2000, 500, "webp", 500, 500],
  ["image/png", 800, 600, 1000, "png", 800, 600],
])("scales a picture: %s of %i × %i to at most %i", async (type, width, height, maxSize, word, newWidth, newHeight) => {
  const form = await uploaded({ file: await picture(width, height, type), maxSize });
  const body = form.get("file") as File;
  expect([form.get("file_type"), body.type]).toEqual([word, type]);
  const scaled = await createImageBitmap(body);
  expect([scaled.width, scaled.height]).toEqual([newWidth, newHeight]);
});

it("states the actual format of a scaled picture if the browser can't write the original one", async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"/>';
  const form = await uploaded({ file: new File([svg], "", { type: "image/svg+xml" }), maxSize: 10 });
  expect([form.get("file_type"), (form.get("file") as File).type]).toEqual(["png", "image/png"]);
});

it("sends other files unchanged, with the fields of the post", async () => {
  const file = new File(["text"], "notes.txt", { type: "text/plain" });
  const form = await uploaded({ file, maxSize: 10, post: { proc: "stack_icon", stack_id: () => 5, icon: null } });
  expect(Object.fromEntries([...form].slice(1))).toEqual(
    { file_type: "plain", proc: "stack_icon", stack_id: "5", account_request: "1", sync: "7" }, //
  );
  expect(await (form.get("file") as File).text()).toBe("text");
});

it("lets the caller change the file, and replace callbacks in the meantime", async () => {
  const options: UploadParams = {
    file: new File(["plain"], "Ada in Rome", { type: "image/vnd.wap.wbmp" }),
    prepareFile(file) {
      this.success = () => log.push("replaced", "upload saved");
      return file;
    },
    postProcessFile: async (body) => new Blob([`sealed ${await body.text()}`]),
  };
  const form = await uploaded(options);
  expect(log).toEqual(["replaced", "upload saved"]);
  expect(form.get("file_type")).toBe("wbmp");
  const body = form.get("file") as File;
  // The name of an encrypted picture isn't sent.
  expect([await body.text(), body.name]).toEqual(["sealed plain", "blob"]);
});

it("ends without an error if there is nothing to upload, and as soon as its screen is closed", async () => {
  const file = new File(["text"], "");
  const nothing = vi.fn(() => null);
  const refuse = vi.fn(() => false);
  let prepared = (_file: File) => {};
  const preparing = vi.fn(() => new Promise<File>((resolve) => (prepared = resolve)));
  fileUpload({ file, prepareFile: nothing });
  fileUpload({ file, postProcessFile: nothing });
  fileUpload({ file, canUpload: refuse });
  fileUpload({ file, prepareFile: preparing });
  await vi.waitFor(() => expect([nothing, refuse, preparing].map(({ mock }) => mock.calls.length)).toEqual([2, 1, 1]));
  leaveAccount();
  prepared(file);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(sent).toEqual([]);
  expect(services.reportClientError).not.toHaveBeenCalled();
});

it("lets the user choose the file, and removes the file input afterwards", async () => {
  const opened = vi.spyOn(HTMLInputElement.prototype, "click").mockImplementation(() => {});
  const pickers = () => document.querySelectorAll<HTMLInputElement>("input[type=file]");
  void q.uploadFileByForm({ ...noted(log, "first"), accept: "image/*" });
  const link = document.createElement("a");
  q(link).fileUpload({
    ...noted(log, "second"),
    accept: "text/plain",
    selected({ name }) {
      log.push(`${name} of ${this[0] === link ? "the link" : "something else"}`);
    },
  });
  const click = new MouseEvent("click", { cancelable: true });
  link.dispatchEvent(click);
  expect(click.defaultPrevented).toBe(true);
  expect(opened).toHaveBeenCalledTimes(2);
  expect([...pickers()].map(({ accept }) => accept)).toEqual(["text/plain"]);

  const chosen = new DataTransfer();
  chosen.items.add(new File(["text"], "notes.txt"));
  pickers()[0]!.files = chosen.files;
  pickers()[0]!.dispatchEvent(new Event("change"));
  await vi.waitFor(() => expect(log).toEqual(["notes.txt of the link", "second saved"]));
  expect(pickers()).toHaveLength(0);
  expect((sent[0]!.init.body as FormData).get("file")).toMatchObject({ name: "notes.txt" });
});
