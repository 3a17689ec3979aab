import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import type { SplashAnswer } from "../../../shared/protocol/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { installTestServices } from "../../server/requests/request-fixture.ts";
import markup from "./splash.html?raw";
import { splash } from "./splash.ts";

const HOSTILE = `<img src="x" onerror="document.title = 'run'">`;
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const links = () => [...document.querySelectorAll<HTMLAnchorElement>(".splashCard a")];

let answers: (SplashAnswer & { failure?: string })[];

beforeEach(async () => {
  await page.viewport(420, 250);
  installPagePlugins();
  installTestServices();
  document.body.innerHTML = markup;
  vi.spyOn(globalThis, "fetch").mockImplementation(async () => Response.json(answers.shift()));
});
afterEach(() => {
  document.body.dispatchEvent(new Event("unload"));
  vi.restoreAllMocks();
});

function card(count: number): SplashAnswer {
  const websites = Array.from({ length: Math.min(count, 23) }, (_, index) => ({
    value: index ? `https://${index}.example/` : "javascript:document.title='run'",
    nickname: HOSTILE,
    icon: "",
  }));
  return { success: "true", title: HOSTILE, description: HOSTILE, url: "/w/garden", intBookmarks: count, websites };
}

async function open(...given: typeof answers): Promise<void> {
  answers = given;
  splash();
  await vi.waitFor(() => expect(answers).toHaveLength(0));
}

it.each([
  [22, 22, ""],
  [23, 22, "+2"],
  [128, 22, "+107"],
])("shows for %s bookmarks %s places, the last one with %j", async (count, places, last) => {
  await open(card(count));
  await vi.waitFor(() => expect(document.querySelectorAll(".websiteIcon")).toHaveLength(places));
  expect(find(".websiteIcon:last-child").textContent).toBe(last);
});

it("shows texts of others as they are, and doesn't run their code", async () => {
  await open(card(3));
  await vi.waitFor(() => expect(find("h1").textContent).toBe(HOSTILE));
  const [code] = document.querySelectorAll<HTMLAnchorElement>(".websiteIcon");
  expect([code!.getAttribute("href"), document.querySelectorAll('[src="x"]').length]).toEqual(["#", 0]);
  code!.click();
  await vi.waitFor(() => expect(document.querySelector(".promptWindowBackDrop")).not.toBeNull());
  expect(document.title).toBe(HOSTILE);
});

it("opens links outside its frame, from a small frame in new tabs", async () => {
  await open(card(3));
  const targets = () => [...new Set(links().flatMap(({ target }, index) => (index === 1 ? [] : [target])))];
  await vi.waitFor(() => expect(targets()).toEqual(["_top"]));
  await page.viewport(399, 600);
  await vi.waitFor(() => expect(targets()).toEqual(["_blank"]));
  await page.viewport(400, 600);
  await vi.waitFor(() => expect(targets()).toEqual(["_top"]));
});

it("asks for the password until it is right, and shows the server's messages", async () => {
  await open({ success: "true", authenticate: "true" });
  await vi.waitFor(() => expect(document.querySelector(".promptWindowText")).not.toBeNull());
  answers = [{ success: "false", failure: "Too many." }];
  find(".promptButtons .submit").click();
  await vi.waitFor(() => expect(document.querySelector(".infoBubble")?.textContent).toBe("Too many."));
  expect(document.activeElement).toBe(find(".promptWindowText"));
  answers = [{ success: "true" }, card(1)];
  find(".promptButtons .submit").click();
  await vi.waitFor(() => expect(document.querySelector("h1")).not.toBeNull());
  expect(document.querySelector(".promptWindowBackDrop")).toBeNull();
});
