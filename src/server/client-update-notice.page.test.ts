import { expect, it, vi } from "vitest";
import { showClientUpdateRequired } from "./client-update-notice.ts";
import { installTestServices, services } from "./request-fixture.ts";

it("shows one dialog that nobody can close, and moves the focus to its heading", async () => {
  installTestServices();
  const open = vi.fn(async (options: { className: string; title: string; message: string; closeable: boolean }) => {
    const dialog = document.createElement("div");
    dialog.role = "dialog";
    dialog.className = options.className;
    dialog.append(Object.assign(document.createElement("h1"), { textContent: options.title }));
    document.body.append(dialog);
    return dialog;
  });
  Object.assign(services, { openInterstitialDialog: open });
  const dialog = await showClientUpdateRequired("This version of Dovenix is out of date. Please update to continue.");
  expect(await showClientUpdateRequired("another")).toBe(dialog);
  expect(open).toHaveBeenCalledOnce();
  expect(open.mock.lastCall![0]).toMatchObject({
    message: "This version of Dovenix is out of date. Please update to continue.",
    closeable: false,
  });
  expect(document.activeElement!.textContent).toBe("Update Dovenix");
  expect((dialog as HTMLElement).getAttribute("aria-labelledby")).toBe(document.activeElement!.id);
  vi.restoreAllMocks();
});
