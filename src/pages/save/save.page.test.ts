/*
 * Runs the route for adding a page with a replaced fetch and the real local storage and history.
 * The helper opens a path and returns where the route ended, so each test can compare the
 * destination with what was stored and requested.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { serverAddress } from "../../core/addresses/endpoint.ts";
import { setInAppPath } from "../../core/routing/router.ts";
import { installTestServices } from "../../server/requests/request-fixture.ts";
import { save } from "./save.ts";

/**
 * 30 characters, as isAccountHash has to accept it.
 */
const account = "a1".repeat(15);
const start = location.href;

/** Opens the route, and returns the path that it leads to. */
async function open(path: string, answer: () => Response): Promise<string> {
  history.replaceState(null, "", path);
  setInAppPath(path);
  vi.mocked(fetch).mockImplementation(async () => answer());
  // "/save/YQ==" becomes ["save", "YQ=="], and the route reads the second entry.
  await save({}, path.split("/").slice(1));
  return location.pathname;
}

beforeEach(() => {
  installTestServices();
  localStorage.clear();
  vi.spyOn(globalThis, "fetch");
});
afterEach(() => {
  document.querySelector("#hard_message_backdrop")?.remove();
  vi.restoreAllMocks();
  // The route replaces the address of the test document, so it is put back.
  history.replaceState(null, "", start);
});

it("stores the address and opens the account named by the server", async () => {
  // Chosen for its encoding: "ä" takes two bytes, "?a>" becomes "P2E+" with a sign to replace, and
  // the 26 bytes need one "=" that is then removed.
  const address = "https://exämple.org/?a>b~";
  const segment = btoa(String.fromCharCode(...new TextEncoder().encode(address)));
  const unpadded = segment.replaceAll("+", "-").replaceAll("/", "_").replace(/=+$/, "");
  expect(await open(`/save/${unpadded}?modality=quick-add`, () => Response.json({ account }))).toBe(`/${account}`);
  expect({ ...localStorage }).toEqual({ "quick-add-url": address, "quick-add-modality": "quick-add" });
  expect(fetch).toHaveBeenCalledExactlyOnceWith(`${serverAddress}/autoforward`, expect.anything());
});

it("lets the user choose if the server names no account", async () => {
  // No account, an invalid one, no JSON, an error status and a network error.
  const answers = [
    () => Response.json({}),
    () => Response.json({ account: "../elsewhere" }),
    () => new Response("<html>"),
    () => new Response("", { status: 500 }),
    () => Response.error(),
  ];
  for (const answer of answers) expect(await open("/save/YQ==", answer)).toBe("/accounts");
  expect(fetch).toHaveBeenCalledTimes(answers.length);
  // "YQ==" is "a" with its padding kept. Without the query parameter, no modality is stored.
  expect({ ...localStorage }).toEqual({ "quick-add-url": "a" });
});

it("shows an error if the address can't be decoded or stored, and stops there", async () => {
  const notice = () => document.querySelector("#hard_message")?.textContent;
  // "%" isn't a Base64 character, so decoding throws before anything is stored.
  expect(await open("/save/a%b", () => Response.json({ account }))).toBe("/save/a%b");
  expect(notice()).toMatch(/^This address could not be saved/);
  document.querySelector("#hard_message_backdrop")?.remove();

  // Stands for a full storage; the address itself is valid here.
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  await open("/save/YQ", () => Response.json({ account }));
  expect(notice()).toMatch(/^This address could not be saved/);
  // The server is asked only once the address is stored.
  expect(fetch).not.toHaveBeenCalled();
});
