import { expect, it } from "vitest";
import { arrangeWays, type RatedWay, type WaysContext } from "./arrange-ways.ts";

const WAYS: RatedWay[] = [
  { modality: "extension-chrome", kind: "extension", priority: 100 },
  { modality: "extension-firefox", kind: "extension", priority: 90 },
  { modality: "desktop-windows", kind: "desktop", priority: 80 },
  { modality: "desktop-mac", kind: "desktop", priority: 80 },
  { modality: "mobile-android", kind: "mobile", priority: 70 },
  { modality: "cli", kind: "developer", priority: 60 },
];

function arrange(context: Partial<WaysContext>): string {
  const arranged = arrangeWays(WAYS, { used: new Set(), current: "", ofBrowser: "", userAgent: "", ...context });
  const names = (ways: readonly RatedWay[]) => ways.map(({ modality }) => modality.split("-").at(-1)).join(" ");
  return [arranged.recommended, arranged.available, arranged.used].map(names).join(" | ");
}

it.each<[string, Partial<WaysContext>, string]>([
  ["equal scores keep their order", {}, "chrome firefox | windows mac android cli | "],
  [
    "ways that match the browser and system come first",
    { ofBrowser: "extension-firefox", userAgent: "Mac OS X" },
    "firefox mac | chrome windows android cli | ",
  ],
  [
    "this device counts as used, and others of its kind are ranked lower",
    { current: "desktop-windows", userAgent: "windows" },
    "chrome firefox | android mac cli | windows",
  ],
  [
    "one extension makes the others less useful",
    { used: new Set(["extension-firefox", "cli"]) },
    "windows mac | android chrome | firefox cli",
  ],
])("%s", (_name, context, expected) => {
  expect(arrange(context)).toBe(expected);
});
