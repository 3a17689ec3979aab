import { expect, it } from "vitest";
import { pageOrigin, serverAddress } from "./endpoint.ts";

it("talks to the server that served the page when the page names no other", () => {
  expect(pageOrigin).toBe(location.origin);
  expect(serverAddress).toBe(location.origin);
});
