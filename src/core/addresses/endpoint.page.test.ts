/*
 * Both constants are computed once on import, so the page must lack the server's meta element by
 * then.
 */
import { expect, it } from "vitest";
import { pageOrigin, serverAddress } from "./endpoint.ts";

it("uses the origin that served the page if the page names no other server", () => {
  expect(pageOrigin).toBe(location.origin);
  expect(serverAddress).toBe(location.origin);
});
