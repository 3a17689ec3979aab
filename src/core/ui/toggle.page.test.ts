import { expect, it } from "vitest";
import { q } from "../q/index.ts";
import { installToggle } from "./toggle.ts";

it("reports all changes, and prevents links from navigating", () => {
  installToggle();
  const log: unknown[] = [];
  const link = q("<a href='#gone'>x</a>").appendTo("body");
  link.toggle(function (on, fromUser) {
    log.push([this === link[0], on, fromUser]);
  });
  link[0]!.click();
  link.toggle(true).toggle(false, false).toggle(true);
  expect(log).toEqual([
    [true, true, true],
    [true, false, false],
    [true, true, true],
  ]);
  expect([link.hasClass("toggled"), link[0]!.ariaPressed, location.hash]).toEqual([true, "true", ""]);
});
