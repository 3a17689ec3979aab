import { expect, it, vi } from "vitest";
import { answers, sent, startAccountTest } from "./account-fixture.ts";
import { request } from "./request.ts";
import { irequest } from "./request-runner.ts";

it.each([
  ["the account's request functions", { request, irequest }],
  ["plain request functions", { request }],
])("stores the settings of an app through %s", async (_case, library) => {
  startAccountTest();
  vi.stubGlobal("$", library);
  vi.resetModules();
  await import("./apps-sdk.ts");
  const app = sdk.new("clock");
  expect(sdk.new("clock", app)).toBe(app);

  const stored = { zone: "UTC", face: "round" };
  answers.push(
    () => Response.json({ list: stored }),
    () => Response.json({ list: stored }),
    () => Response.json({ value: stored }),
    () => Response.json({ value: stored }),
    () => Response.json({ success: "false", error: "refused" }),
  );
  const { get, set } = app.settings;
  expect(await new Promise((callback) => get("zone", callback))).toBe("UTC");
  expect(await new Promise((callback) => get(["zone", "face"], callback))).toEqual(stored);
  expect(await new Promise((callback) => set("zone", "UTC", callback))).toBe("UTC");
  expect(await new Promise((callback) => set(stored, callback))).toEqual(stored);
  const refused = vi.fn();
  expect(set("zone", 1, refused)).toEqual({ zone: 1 });
  await vi.waitFor(() => expect(sent).toHaveLength(5));
  expect(sent.map(({ fields }) => fields["data_keys"] ?? fields["data"])).toEqual(
    ["zone", "zone,face", '{"zone":"UTC"}', JSON.stringify(stored), '{"zone":1}'], //
  );
  expect(refused).not.toHaveBeenCalled();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});
