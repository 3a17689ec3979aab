import { expect, it } from "vitest";
import {
  brandingLinks,
  brandingQrOptions,
  cornerOr,
  qrBackgroundCss,
  readLinks,
  writeLinks,
} from "./branding-rules.ts";

it.each([
  [" Map , https://a.example/?at=1,2 ", "Map", "https://a.example/?at=1,2"],
  ["Müller, Sohn & Co, https://a.example", "Müller, Sohn & Co", "https://a.example"],
  ["http://old.example, HTTPS://new.example", "http://old.example", "HTTPS://new.example"],
  ["https://a.example/@52.5,13.4", "", "https://a.example/@52.5,13.4"],
  ["Map,https://a.example/?at=1,2", "Map", "https://a.example/?at=1,2"],
  [", https://c.example", "", "https://c.example"],
])("parses the link %j", (line, label, url) => {
  const links = readLinks(`\n${line}\n \nEmpty,\n`);
  expect(links).toEqual([{ label, url }]);
  expect(readLinks(writeLinks(links))).toEqual(links);
});

it("shows visitors only links to web pages", () => {
  const text = "HTTP://b.example\nRun, javascript:alert(1)\nFile,file:///etc/hosts";
  expect(brandingLinks(text)).toEqual([{ label: "HTTP://b.example", url: "HTTP://b.example" }]);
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
])("limits the options of the code for %j", (branding, options) => {
  expect(brandingQrOptions(branding)).toMatchObject(options);
});

it("recognizes corners and colors", () => {
  expect([cornerOr("bottom-left", "top-left"), cornerOr("x onclick", "top-left")]).toEqual(["bottom-left", "top-left"]);
  expect([qrBackgroundCss("#ff8000", 25), qrBackgroundCss("url(x)", "all")]).toEqual([
    "rgba(255,128,0,0.75)",
    "rgba(255,255,255,1)",
  ]);
});
