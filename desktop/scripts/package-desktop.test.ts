import { beforeEach, expect, test, vi } from "vitest";

const start = vi.hoisted(() => vi.fn());
vi.mock("../../scripts/processes.ts", () => ({ start, ended: async () => 0, endAllOnSignals: () => {} }));
const { main } = await import("./package-desktop.ts");

beforeEach(() => {
  vi.stubEnv("DOVENIX_SERVER_ADDRESS", "https://dovenix.test/");
  vi.stubEnv("DOVENIX_DESKTOP_WIN_PUBLISHER", "");
  vi.spyOn(console, "log").mockImplementation(() => {});
  start.mockClear();
  return () => vi.unstubAllEnvs();
});

test.each([
  [undefined, []],
  ["https://api.dovenix.example", []],
  ["http://dovenix.test", []],
  ["http://127.0.0.1:4790", []],
  ["https://api.dovenix.example", ["--channel", "development"]],
])("doesn't create a package for the account server %s with the options %j", async (address, options) => {
  vi.stubEnv("DOVENIX_SERVER_ADDRESS", address);
  await expect(main(["--platform", "mac", ...options])).rejects.toThrow("Set DOVENIX_SERVER_ADDRESS");
  expect(start).not.toHaveBeenCalled();
});

test("requires the name of the signer for Windows releases, except in development builds", async () => {
  await expect(main(["--platform", "win"])).rejects.toThrow("DOVENIX_DESKTOP_WIN_PUBLISHER is empty");
  expect(start).not.toHaveBeenCalled();
  await main(["--platform", "win", "--channel", "development"]);
  expect(start).toHaveBeenCalledTimes(2);
});

test("creates a macOS release for both processors", async () => {
  await main(["--platform", "mac"]);
  const [, args, { env }] = start.mock.lastCall!;
  expect(args.join(" ")).toContain("--mac dmg zip --universal ");
  expect(env["DOVENIX_SERVER_ADDRESS"]).toBe("https://dovenix.test");
});
