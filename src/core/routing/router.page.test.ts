import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { screenFiles } from "../../pages/page-files.ts";
import { routeTable } from "../../pages/route-table.ts";
import { pageOrigin, serverAddress } from "../addresses/endpoint.ts";
import { bindPageControls } from "../focus/focus.ts";
import { hard_message } from "../notices/notices.ts";
import { setLanguage } from "../texts/translations.ts";
import {
  absoluteUrlForPath,
  currentPath,
  forward,
  go,
  routeInPlace,
  routeMatches,
  routeParams,
  setInAppPath,
  startRouting,
} from "./router.ts";

const HASH = "0123456789abcdefghijklmnopqrst";

/** Screens that record what was loaded and called. Tests can delay or break any file. */
const pages = vi.hoisted(() => ({
  loads: [] as string[],
  calls: [] as string[],
  answers: new Map<string, Promise<unknown>>(),
}));

vi.mock("../../pages/page-files.ts", () => {
  const files = (kind: string, content: (folder: string, name: string) => unknown) => ({
    keys: [],
    async load(folder: string, name: string) {
      const key = `${folder}/${name}.${kind}`;
      pages.loads.push(key);
      return (await pages.answers.get(key)) ?? content(folder, name);
    },
  });
  return {
    screenFiles: {
      markup: files("html", (folder, name) => `<main>${folder}/${name}</main><i>[[Go back =d6a0e2]]</i>`),
      styles: files("css", (folder) => `main { --of: ${folder} }`),
      scripts: files("ts", (_folder, name) => ({ [name]: () => pages.calls.push(name) })),
    },
  };
});

vi.mock(import("../notices/notices.ts"), async (original) => ({ ...(await original()), hard_message: vi.fn() }));
vi.mock(import("../focus/focus.ts"), async (original) => ({ ...(await original()), bindPageControls: vi.fn() }));

vi.mock("../texts/translation-tables.ts", () => ({
  translationTables: { de: async () => (await pages.answers.get("de")) ?? { d6a0e2: "Zurück" } },
}));

/** Delays a file until the returned function is called. */
function held(key: string): () => void {
  const arrival = new EventTarget();
  pages.answers.set(key, new Promise((resolve) => arrival.addEventListener("arrive", () => resolve(undefined))));
  return () => arrival.dispatchEvent(new Event("arrive"));
}

const screenText = () => document.querySelector("main")?.textContent;
const styleTexts = () => [...document.querySelectorAll("body style")].map((style) => style.textContent);
const soon = (check: () => void) => vi.waitFor(check, { interval: 2 });
const shows = (text: string) => soon(() => expect(screenText()).toBe(text));
/** Long enough for everything that is loading to arrive */
const settle = () => new Promise((resolve) => setTimeout(resolve, 50));

beforeAll(async () => {
  await setLanguage({ language: "en", modified: 1 });
  history.replaceState({}, "", "/accounts");
  startRouting(routeTable, screenFiles);
  await shows("accounts/accounts");
});

beforeEach(async () => {
  routeInPlace("/error/app404");
  pages.calls.length = 0;
  forward("/nothing-here");
  await soon(() => expect(pages.calls.at(-1)).toBe("error404"));
  pages.loads.length = 0;
  pages.calls.length = 0;
  pages.answers.clear();
  vi.mocked(hard_message).mockClear();
  vi.mocked(bindPageControls).mockClear();
});

afterEach(() => {
  go("browser");
  vi.restoreAllMocks();
});

// This comes first, because styles that have been shown once aren't loaded again.
describe("page files that can't be loaded", () => {
  it.each(["css", "html", "ts"])("are reported, and shown to the user once: %s", async (kind) => {
    const error = new Error("gone");
    const broken = Promise.reject(error);
    broken.catch(() => {});
    pages.answers.set(`qrLogin/qrLogin.${kind}`, broken);
    vi.spyOn(console, "error").mockImplementation(() => {});
    const reported = vi.fn((event: PromiseRejectionEvent) => event.preventDefault());
    window.addEventListener("unhandledrejection", reported);
    forward("/qr-login");
    await soon(() => expect(reported).toHaveBeenCalledOnce());
    await settle();
    window.removeEventListener("unhandledrejection", reported);
    expect(reported.mock.calls[0]?.[0].reason).toBe(error);
    const options = { priority: "P0", category: "page-load", error };
    expect(vi.mocked(hard_message).mock.calls).toEqual([["Loading error. Reload the page.", options]]);
    expect(error).toHaveProperty("dovenixEssentialFile", true);
    expect(pages.calls).toEqual([]);
    expect(screenText()).toBe(kind === "ts" ? "qrLogin/qrLogin" : undefined);
  });
});

describe("paths", () => {
  it.each([
    ["/", "accounts/accounts"],
    ["/accountsettings", "accounts/accounts"],
    ["/browser-login?x=1", "accounts/accounts"],
    ["/browser-loginx", "error/error404"],
    ["/login-link/ab", "qrLogin/qrLogin"],
    ["/notify/3f2a/x", "notify/notify"],
    ["/notify/3F2A", "error/error404"],
    ["/forgot", "forgot/forgot"],
    ["/forgot/recover/ab12", "forgot/recover"],
    ["/w/ab12", "index/index"],
    ["/w/ab12?splash=1", "w/splash"],
    ["/W/ab12", "error/error404"],
    [`/${HASH}`, "index/index"],
    [`/${HASH}/`, "index/index"],
    [`/${HASH}u`, "error/error404"],
    ["/save/", "error/error404"],
    ["/error/collection404", "error/collection404"],
  ])("%s shows %s", async (path, screen) => {
    routeInPlace("/error/app404");
    await shows("error/app404");
    routeInPlace(path);
    await shows(screen);
  });

  it("are read in pairs, and again if only the fragment changes", async () => {
    forward("/notify/3f2a/x");
    await shows("notify/notify");
    expect(routeParams).toEqual({ notify: "3f2a", x: undefined });
    forward("/notify/3f2a/x#part");
    expect(routeMatches).toEqual(["notify", "3f2a", "x"]);
    await settle();
    expect(pages.calls).toEqual(["notify"]);
    expect(bindPageControls).toHaveBeenCalledOnce();
  });

  it("each have an address on the server", () => {
    expect(absoluteUrlForPath(`/${HASH}`)).toBe(`${serverAddress}/bookmarks/index/acc/${HASH}`);
    expect(absoluteUrlForPath("/w/ab12")).toBe(`${serverAddress}/w/ab12`);
    for (const start of ["", "/"]) expect(absoluteUrlForPath(start)).toBe(`${serverAddress}/accounts`);
    expect(absoluteUrlForPath()).toBe(`${serverAddress}/nothing-here`);
  });
});

describe("changing the screen", () => {
  it("twice in quick succession shows only the last screen and its styles", async () => {
    const arrive = ["html", "css", "ts"].map((kind) => held(`notify/notify.${kind}`));
    forward("/notify/1");
    forward("/email-login");
    await shows("emailLogin/emailLogin");
    for (const file of arrive) file();
    await settle();
    expect(screenText()).toBe("emailLogin/emailLogin");
    expect(styleTexts()).toEqual(["main { --of: emailLogin }"]);
    expect(pages.calls).toEqual(["emailLogin"]);

    forward("/notify/1");
    await shows("notify/notify");
    expect(styleTexts()).toEqual(["main { --of: notify }"]);
  });

  it("keeps the old screen's styles for its next visit, and those for the whole page", async () => {
    document.body.insertAdjacentHTML("beforeend", '<div id="essentials"></div><style imported-css="true"></style>');
    pages.answers.set("qrScan/qrScan.html", Promise.resolve("<main>scan</main><style>i {}</style>"));
    const visit = async () => {
      forward("/qr-scan");
      await soon(() => expect(pages.calls.at(-1)).toBe("qrScan"));
      expect(styleTexts().sort()).toEqual(["", "i {}", "main { --of: qrScan }"]);
      forward("/");
      await shows("accounts/accounts");
    };
    await visit();
    await visit();
    await visit();
    expect(pages.loads.filter((key) => key === "qrScan/qrScan.css")).toHaveLength(1);
    const kept = document.querySelectorAll("#essentials, style[imported-css]");
    expect(kept).toHaveLength(2);
    for (const element of kept) element.remove();
  });

  it("notifies the old screen after it is removed and before the next one is shown", async () => {
    const left = vi.fn(() => document.body.childElementCount);
    document.body.addEventListener("unload", left, { once: true });
    forward("/qr-scan");
    expect(left).toHaveReturnedWith(0);
    // A screen that navigates again while it is being left
    document.body.addEventListener("unload", () => forward("/"), { once: true });
    forward("/email-login");
    await shows("accounts/accounts");
    await settle();
    expect(pages.calls).toEqual(["accounts"]);
  });

  it("can be prevented, which also restores the address after a step in the history", async () => {
    forward("/notify/1");
    forward("/email-login");
    await shows("emailLogin/emailLogin");
    const veto = (event: Event) => event.preventDefault();
    window.addEventListener("dovenix-before-route-change", veto);
    forward("/accounts");
    expect(location.pathname).toBe("/email-login");
    history.back();
    await soon(() => expect(history.state).toEqual({}));
    window.removeEventListener("dovenix-before-route-change", veto);
    expect(location.pathname).toBe("/email-login");
    expect(screenText()).toBe("emailLogin/emailLogin");
    history.back();
    await shows("error/error404");
  });

  it("waits for the language unless the route defers it", async () => {
    pages.answers.set("index/index.html", Promise.resolve("<main>[[Go back =d6a0e2]]</main>"));
    const arrive = held("de");
    const german = setLanguage({ language: "de", modified: 2 });
    forward("/w/ab12");
    await shows("[[Go back =d6a0e2]]");
    expect(pages.calls).toEqual(["index"]);
    forward("/qr-scan");
    await settle();
    expect(screenText()).toBeUndefined();
    arrive();
    await shows("qrScan/qrScan");
    expect(document.querySelector("i")?.textContent).toBe("Zurück");
    await german;
    await setLanguage({ language: "en", modified: 3 });
  });

  it("leaves the history alone in memory mode", () => {
    go("memory");
    const steps = history.length;
    forward("notify/7");
    expect(currentPath()).toBe(`${pageOrigin}/notify/7`);
    setInAppPath("https://example.test/w/1");
    expect(currentPath()).toBe("https://example.test/w/1");
    expect([history.length, location.pathname]).toEqual([steps, "/nothing-here"]);
  });
});

describe("links", () => {
  it.each([
    ['<a href="/accounts"><b>in the page</b></a>', true, "/accounts"],
    ['<a href="#">nowhere</a>', true, undefined],
    ["<a>nowhere</a>", true, undefined],
    ['<a href="HTTPS://example.test">outside</a>', false, undefined],
    ['<a href="mailto:a@example.test">mail</a>', false, undefined],
    ['<a href="/accounts" class="norouter">left alone</a>', false, undefined],
    ['<a href="/accounts" class="native-link">left alone</a>', false, undefined],
    ['<a href="/accounts" target="_blank">new window</a>', false, undefined],
  ])("%s", (markup, isTaken, path) => {
    document.body.insertAdjacentHTML("beforeend", markup);
    const link = document.body.lastElementChild!;
    let prevented: boolean | undefined;
    const end = (event: Event) => {
      prevented = event.defaultPrevented;
      event.preventDefault();
    };
    window.addEventListener("click", end, { once: true });
    (link.querySelector("b") ?? (link as HTMLElement)).click();
    link.remove();
    expect(prevented).toBe(isTaken);
    expect(location.pathname).toBe(path ?? "/nothing-here");
  });
});
