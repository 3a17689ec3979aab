import { beforeEach, expect, it, vi } from "vitest";
import { QUICK_BAR_ID, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { serverAddress } from "../../core/addresses/endpoint.ts";
import { folderAppLink } from "../../server/state/app-links.ts";
import { account, type Cipher, installCipher } from "../../server/state/index.ts";
import { processIcon, setPageFaviconFromOwner } from "../index.ts";
import { folder, item, openLists } from "../lists-fixture.ts";

const PIXEL = "data:image/png;base64,R0lGODlhAQABAAAAACw=";
const answers = vi.fn(async (..._request: unknown[]): Promise<Response> => Response.json({ success: "false" }));

beforeEach(async () => {
  answers.mockClear();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  await openLists([
    folder(1, 0, 1),
    item(2, 0, 2, { is_url: TEXT_DOCUMENT, icon: "/note.png" }),
    item(3, 0, 3, { is_url: TEXT_DOCUMENT }),
  ]);
  vi.spyOn(globalThis, "fetch").mockImplementation(answers);
});

it("finds the picture for an icon", async () => {
  const linkTo = (id: number, parent = 0, icon = "") => item(9, parent, 1, { value: folderAppLink(id), icon });
  const addressOf = (icon: string, record = item(9, 0, 1)) => processIcon(icon, undefined, record);
  expect(await addressOf("/icon.png")).toBe(`${serverAddress}/icon.png`);
  expect(await addressOf("icon.png")).toBe(`${location.origin}/icon.png`);
  expect(await addressOf("")).toContain("svg");
  expect(await addressOf("", linkTo(2))).toBe(`${serverAddress}/note.png`);
  // Folders and documents each have their own drawing, and a shortcut can have its own icon.
  const drawings = [await addressOf("", linkTo(1)), await addressOf("", linkTo(3)), await addressOf("")];
  expect(new Set(drawings).size).toBe(3);
  expect(await addressOf("/own.png", linkTo(1, QUICK_BAR_ID, "/own.png"))).toBe(`${serverAddress}/own.png`);
});

it("loads pictures of other sites once through the server, unless site data is turned off or the account is encrypted", async () => {
  answers.mockImplementation(async () => Response.json({ success: "true", icon: PIXEL }));
  const icon = "https://elsewhere.example/a.png";
  expect(await Promise.all([processIcon(icon), processIcon(icon)])).toEqual([PIXEL, PIXEL]);
  expect(answers).toHaveBeenCalledOnce();
  const missing = await processIcon("");
  account.settings.config["proxy"] = 0;
  expect(await processIcon("//elsewhere.example/b.png")).toBe(missing);
  account.settings.config["proxy"] = 1;
  account.key_check = "sealed";
  expect(await processIcon("//elsewhere.example/b.png")).toBe(missing);
  expect(answers).toHaveBeenCalledOnce();
});

it("shows the icon that was requested last, and a placeholder if it can't be loaded", async () => {
  const element = document.createElement("span");
  const failed = vi.fn();
  void processIcon(`${location.origin}/no-icon.png`, element, undefined, failed);
  await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce());
  expect(element.style.backgroundImage).toContain("svg");
  answers.mockImplementation(async () => Response.json({ success: "true", icon: PIXEL }));
  void processIcon("https://elsewhere.example/slow.png", element);
  const folderLink = item(9, 0, 1, { value: folderAppLink(1) });
  const drawing = await processIcon("", element, folderLink);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(element.style.backgroundImage).toBe(`url(${JSON.stringify(drawing)})`);
  expect(element.className).toBe("app-link");
});

it("decrypts each icon only once", async () => {
  const element = document.createElement("span");
  const sealed = item(9, 0, 1, { ete_index: 1, icon: "/images/icons/9.png" });
  const failed = vi.fn();
  answers.mockImplementation(async () => Response.json({ success: "true", text: "x".repeat(19) }));
  expect(await processIcon(sealed.icon, element, sealed, failed)).toBeUndefined();
  answers.mockImplementation(async () => Response.json({ success: "true", text: "x".repeat(20) }));
  expect(await processIcon(sealed.icon, element, sealed, failed)).toBeUndefined();
  expect(failed).toHaveBeenCalledTimes(2);
  installCipher({ open: async () => [new Uint8Array([1])] } as unknown as Cipher);
  expect(await processIcon(sealed.icon, element, sealed, failed)).toMatch(/^blob:/);
  expect(element.style.backgroundImage).toMatch(/blob:/);
  answers.mockClear();
  expect(await processIcon(sealed.icon, document.createElement("span"), sealed)).toMatch(/^blob:/);
  expect(answers).not.toHaveBeenCalled();
  await expect(processIcon("/9.exe", element, sealed)).rejects.toThrow("exe");
});

it("loads an icon as soon as there is a network", async () => {
  const onLine = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const element = document.createElement("span");
  const sealed = item(9, 0, 1, { ete_index: 1, icon: "/images/icons/8.png" });
  answers.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  expect(await processIcon(sealed.icon, element, sealed)).toBeUndefined();
  answers.mockImplementation(async () => Response.json({ success: "true", text: "x".repeat(20) }));
  installCipher({ open: async () => [new Uint8Array([1])] } as unknown as Cipher);
  onLine.mockRestore();
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(element.style.backgroundImage).toMatch(/blob:/));
});

it("shows a public collection's icon in the browser tab, and then ours again", () => {
  const page = document.implementation.createHTMLDocument();
  page.head.innerHTML = '<link rel="icon" href="/a.svg"><link rel="shortcut icon" href="/b.ico">';
  const icons = () => [...page.head.querySelectorAll("link")].map((link) => link.getAttribute("href"));
  const show = (layout: "user" | "public", icon_custom: unknown) =>
    setPageFaviconFromOwner(
      { layout, icon: "bird.png", icon_custom: icon_custom as string },
      "https://x.example",
      page,
    );
  expect(show("public", "0")).toBe("");
  const address = "https://x.example/images/users/avatar/bird.png";
  expect([show("public", "true"), show("public", 1)]).toEqual([address, address]);
  expect(icons()).toEqual([address]);
  expect(show("user", 1)).toBe("");
  expect(icons()).toEqual(["/a.svg", "/b.ico"]);
});
