import { expect, it } from "vitest";
import { brandingLinks, brandingQrOptions, cornerOr, qrBackgroundCss } from "./branding-rules.ts";

it("keeps web addresses alone, with what stands before the first comma as their label", () => {
  const text = [
    " Map , https://a.example/?at=1,2 ",
    "",
    "HTTP://b.example",
    "Run, javascript:alert(1)",
    "File,file:///etc/hosts",
    ", https://c.example",
  ].join("\n");
  expect(brandingLinks(text)).toEqual([
    { label: "Map", address: "https://a.example/?at=1,2" },
    { label: "HTTP://b.example", address: "HTTP://b.example" },
    { label: "https://c.example", address: "https://c.example" },
  ]);
  expect(brandingLinks(undefined)).toEqual([]);
});

it.each([
  [{}, { size: 118, backgroundOpacity: 1, backgroundColor: "#ffffff", codeColor: "#000000" }],
  [
    { qrSize: "500", qrTransparent: "1", qrBackgroundTransparency: "" },
    { size: 240, backgroundOpacity: 0 },
  ],
  [
    { qrSize: "abc", qrTransparent: 1, qrBackgroundTransparency: "40" },
    { size: 118, backgroundOpacity: 0.6 },
  ],
  [
    { qrSize: 1, qrBackgroundColor: "#12345g", qrCodeColor: "#123456" },
    { size: 72, backgroundColor: "#ffffff", codeColor: "#123456" },
  ],
])("draws the code of %j within limits", (branding, options) => {
  expect(brandingQrOptions(branding)).toMatchObject(options);
});

it("knows its corners and colours", () => {
  expect([cornerOr("bottom-left", "top-left"), cornerOr("x onclick", "top-left")]).toEqual(["bottom-left", "top-left"]);
  expect([qrBackgroundCss("#ff8000", 25), qrBackgroundCss("url(x)", "all")]).toEqual([
    "rgba(255,128,0,0.75)",
    "rgba(255,255,255,1)",
  ]);
});
