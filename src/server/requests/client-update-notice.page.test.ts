import { expect, it } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { showClientUpdateRequired } from "./client-update-notice.ts";

installPagePlugins();

it("shows one dialog that can't be closed, and focuses its heading", async () => {
  const dialog = await showClientUpdateRequired("<b>Too old</b>");
  expect(await showClientUpdateRequired("another")).toBe(dialog);
  const [root] = dialog.$template.get();
  expect(document.querySelectorAll("[role=dialog]")).toHaveLength(1);
  expect(root!.querySelector(".interstitialDialogMessage")?.textContent).toBe("<b>Too old</b>");
  expect(document.activeElement!.textContent).toBe("Update Dovenix");
  expect(root!.getAttribute("aria-labelledby")).toBe(document.activeElement!.id);
  root!.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  expect(dialog.closed).toBe(false);
});
