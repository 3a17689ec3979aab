/*
 * Checks pictures from selection to display: accepting a file, shrinking it, and showing it on an
 * element. The tests of formats and sizes replace decoding, rendering and encoding with hooks, so
 * that they can dictate file sizes and list the attempts in order. The others draw real pictures
 * on a canvas and let the browser encode and decode them. Expected values often depend on the
 * defaults in `normalize`, and change with them.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { acceptImageFile, createImageUploadPreparer } from "./image-upload.ts";
import { loadAvatarPreview, resolveAvatarUrl } from "./index.ts";
import { MAX_IMAGE_PICK_BYTES } from "./limits.ts";
import { type ImageOptimizationOptions, optimizeImage } from "./optimize-image.ts";
import { checkImageDataUrl, optimizeUploadIcon, optimizeUploadIconBlob } from "./upload-icon.ts";

const PNG = "image/png";
const JPEG = "image/jpeg";

/** A picture of this size, transparent if `alpha` is below 1 */
async function picture(width: number, height: number, { alpha = 1, type = PNG } = {}): Promise<File> {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d")!;
  context.fillStyle = `rgb(200 80 40 / ${alpha})`;
  context.fillRect(0, 0, width, height);
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type));
  return new File([blob!], "picture", { type });
}

/** Optimizes a picture of 1000 × 500 pixels, with the given file sizes. */
async function tryWith(options: ImageOptimizationOptions, sizes: (type: string, quality: number | null) => number) {
  // Collects entries such as "500 jpeg 0.72", or "500 png" for the lossless format, whose quality
  // is null.
  const tried: string[] = [];
  const cleanup = vi.fn();
  const result = await optimizeImage("", options, {
    decode: async () => ({ image: new Image(), width: 1000, height: 500, cleanup }),
    render: async (_image, width, height) => Object.assign(document.createElement("canvas"), { width, height }),
    encode: async (canvas, type, quality) => {
      tried.push(`${canvas.width} ${type.slice(6)} ${quality ?? ""}`.trim());
      const size = sizes(type, quality);
      // A size of 0 makes the encoder fail, and a negative one makes it return another type than
      // requested. Both must be recorded as attempts without ending the loop.
      if (!size) throw new Error("no");
      return { type: size < 0 ? "image/bmp" : type, size } as Blob;
    },
    toDataUrl: async () => "data:",
  });
  // The decoded picture has to be released exactly once, whether or not a file was small enough.
  expect(cleanup).toHaveBeenCalledOnce();
  return { result, tried };
}

it("uses the first size that fits, and a lossy format only if it is nearly as good and clearly smaller", async () => {
  // With the default savings of 0.28, a lossless file of 100,000 bytes gives way to a lossy one of
  // at most 72,000, and only from quality 0.88. In the last case the lossless file exceeds the
  // default target of 1 MiB, so the lossy one wins at any quality.
  const cases: [lossless: number, lossy: number, quality: number, expected: string][] = [
    [100_000, 72_000, 0.88, JPEG],
    [100_000, 72_001, 0.88, PNG],
    [100_000, 10, 0.87, PNG],
    [2_000_000, 900_000, 0.55, JPEG],
  ];
  for (const [lossless, lossy, quality, expected] of cases) {
    // Equal limits leave a single quality to try.
    const options = { maxQuality: quality, minQuality: quality };
    const { result } = await tryWith(options, (type) => (type === PNG ? lossless : lossy));
    expect(result).toMatchObject({ ok: true, mediaType: expected, width: 1000, height: 500, scale: 1 });
  }
});

it("tries smaller sizes and lower qualities in order, and returns the attempts", async () => {
  // The width of 1000 is first halved to fit 500, then the scale steps 1 and 0.5 give 500 and 250.
  // A decrement of 20 means 0.2, so the qualities are 0.92, 0.72 and, as 0.52 would be too low,
  // the minimum 0.6. That makes four attempts per size.
  const steps = { maxWidth: 500, targetBytes: 10, qualityDecrement: 20, minQuality: 0.6, minScale: 0.5 };
  const { result, tried } = await tryWith({ ...steps, scaleDecrement: 0.5, minWidth: 250 }, (type) =>
    type === PNG ? 11 : 12,
  );
  const each = ["png", "jpeg 0.92", "jpeg 0.72", "jpeg 0.6"];
  expect(tried).toEqual([500, 250].flatMap((width) => each.map((rest) => `${width} ${rest}`)));
  expect(result).toMatchObject({ ok: false, diagnostics: { smallestBytes: 11, finalWidth: 250, attemptCount: 8 } });

  const scales = async (options: ImageOptimizationOptions) => {
    // No file of 2 ** 30 bytes fits, so every scale is attempted. The odd spelling of the type
    // must be normalized, or it wouldn't match the lossless format.
    const { result } = await tryWith({ ...options, allowedFormats: [" Image/PNG "] }, () => 2 ** 30);
    return result.attempts.map(({ scale }) => scale);
  };
  // Scales outside the range are dropped. As none is left, the default steps of 0.12 down to 0.52
  // apply.
  expect(await scales({ scaleAttempts: [0, 2] })).toEqual([1, 0.88, 0.76, 0.64, 0.52]);
  expect(await scales({ scaleAttempts: [0.5, 1, 0.5] })).toEqual([1, 0.5]);
  const failing = await tryWith({ allowedFormats: [PNG, "image/avif"], minQuality: 0.92 }, (type) =>
    type === PNG ? 0 : -1,
  );
  expect(failing.result.attempts.slice(0, 2).map(({ status }) => status)).toEqual(["not-encoded", "other-type"]);
});

it("creates icons from photos, drawings and transparent pictures", async () => {
  const small = await optimizeImage(await picture(20, 10, { alpha: 0.5 }), { preserveTransparency: true });
  expect(small).toMatchObject({ ok: true, mediaType: PNG, width: 20, height: 10 });
  // "image/jpg" counts as JPEG, which can't keep the transparency, so no format remains.
  const barred = { preserveTransparency: true, allowedFormats: ["image/jpg"] };
  expect((await optimizeImage(await picture(20, 10, { alpha: 0.5 }), barred)).ok).toBe(false);

  const photo = await optimizeUploadIconBlob(await picture(1600, 800, { type: JPEG }));
  const { height, width } = await createImageBitmap(photo!);
  expect([width, height]).toEqual([128, 64]);
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path d="M0 0h9v9"/></svg>`;
  expect(await optimizeUploadIcon(`data:image/svg+xml;base64,${btoa(drawing)}`)).toMatch(/^data:image\/png;base64,/);
  expect((await optimizeUploadIconBlob(new File([drawing], "", { type: "image/svg+xml" })))?.type).toBe(PNG);
  for (const broken of [new File([], ""), new File(["text"], "", { type: PNG }), null]) {
    expect(await optimizeUploadIconBlob(broken)).toBeNull();
  }
  expect(await optimizeUploadIcon("data:image/png;base64,AAAA")).toBe("");
});

it("only uses pictures that need no change if the browser returns random pixels", async () => {
  // 4 × 4 pixels with four channels each make the 64 values. Whatever is drawn, reading a canvas
  // now returns these.
  const random = new ImageData(
    new Uint8ClampedArray(64).map((_, at) => at * 4),
    4,
  );
  const reading = vi.spyOn(CanvasRenderingContext2D.prototype, "getImageData").mockReturnValue(random);
  // The prototype is shared by all canvases of the page, so it must be restored even if an
  // expectation fails.
  onTestFinished(() => reading.mockRestore());
  const small = await picture(20, 10);
  // The very same file comes back, not a copy. The larger one below would have to be shrunk to 128
  // pixels, which needs a readable canvas.
  expect(await optimizeUploadIconBlob(small)).toBe(small);
  expect(await optimizeUploadIconBlob(await picture(200, 100))).toBeNull();
});

it("accepts only data URLs of pictures that aren't too large", () => {
  const check = (type: string, data: string, limit = 6) =>
    checkImageDataUrl(`data:image/${type};base64,${data}`, limit) !== "";
  // Four characters hold three bytes, so eight without padding are exactly the limit of 6, and ten
  // plus "==" are 7. Missing padding is accepted, but not a wrong amount of it, nor a length such
  // as 5 that no data can have.
  const cases: [type: string, data: string, expected: boolean][] = [
    ["png", "AAAAAAAA", true],
    ["png", "AAAAAAAAAA==", false],
    ["png", "AAAAAAA=", true],
    ["svg+xml", "AAA", true],
    ["png", "AAAAA", false],
    ["png", "AAA==", false],
    ["png", "", false],
    ["bmp", "AAAA", false],
  ];
  for (const [type, data, expected] of cases) expect([type, data, check(type, data)]).toEqual([type, data, expected]);
});

it("shows the picture requested last, and the default drawing without one", async () => {
  const element = document.createElement("b");
  const address = (file: File) => URL.createObjectURL(file);
  const [one, two] = [address(await picture(8, 8)), address(await picture(9, 9))];
  const isShown = () => [element.classList.contains("has-picture"), element.style.backgroundImage !== ""];
  const first = loadAvatarPreview(element, one);
  // Replaces the first request before it has loaded, which resolves that one with false. Asking
  // for the same address again returns the running promise instead of starting over.
  const second = loadAvatarPreview(element, two);
  expect(loadAvatarPreview(element, two)).toBe(second);
  expect([await first, await second]).toEqual([false, true]);
  expect([isShown(), element.style.backgroundImage]).toEqual([[true, true], `url("${two}")`]);
  expect(await loadAvatarPreview(element, "")).toBe(false);
  expect(isShown()).toEqual([false, false]);
  expect(await loadAvatarPreview(element, "data:image/png;base64,AAAA")).toBe(false);
  const place = "https://example.org/images/users/avatar/";
  expect(
    ["face.png", "/a", "//b/c", "data:x", null].map((each) => resolveAvatarUrl(each, "https://example.org/")),
  ).toEqual([`${place}face.png`, "/a", "//b/c", "data:x", ""]);
});

it("shows a selected picture before it is uploaded, and the stored one again if that fails", async () => {
  const element = document.createElement("b");
  const stored = URL.createObjectURL(await picture(8, 8));
  await loadAvatarPreview(element, stored);
  const upload = createImageUploadPreparer({ elements: () => [element], icon: () => stored, success: () => {} });
  const file = await picture(700, 350);
  // `prepareFile` stores its callbacks on `this`, so it has to be called on an object that can
  // take them.
  const sent: { prepareFile: typeof upload.prepareFile; failure?(): unknown } = { ...upload };
  const prepared = await sent.prepareFile(file);
  // 700 × 350 pixels shrink to the largest width of an account's picture.
  expect((await createImageBitmap(prepared!)).width).toBe(300);
  // The setters aren't awaited, and the stored picture stays visible until the new one is decoded.
  await vi.waitFor(() => expect(element.style.backgroundImage).not.toContain(stored));
  // Drawing the account again in the meantime doesn't restore the old picture.
  expect(await loadAvatarPreview(element, stored)).toBe(true);
  expect(element.style.backgroundImage).not.toContain(stored);
  sent.failure!();
  await vi.waitFor(() => expect(element.style.backgroundImage).toContain(stored));

  // The text can't be decoded, so the user gets the message that names the size limit.
  expect(await sent.prepareFile(new File(["text"], ""))).toBeNull();
  expect(document.querySelector("#hard_message")?.textContent).toContain("5 MB");
});

it("accepts selected pictures up to the limit", async () => {
  const accepts = async (size: number, type = PNG) =>
    (await acceptImageFile(new File([new Uint8Array(size)], "", { type }))) !== null;
  // Only type and size are checked here, so empty bytes will do as content. The limit itself is
  // still allowed.
  expect(await Promise.all([accepts(MAX_IMAGE_PICK_BYTES), accepts(MAX_IMAGE_PICK_BYTES + 1), accepts(0)])).toEqual([
    true,
    false,
    false,
  ]);
  expect(await accepts(5, "image/bmp")).toBe(false);
});
