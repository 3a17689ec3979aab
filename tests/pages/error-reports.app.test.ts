/*
 * Makes a DOM method in the running application throw a message that contains a web address, then
 * polls the server's list of reports until there is one more and checks that only the path of the
 * address is left.
 */
import { expect, it } from "vitest";
import { openApplication } from "../open-account.ts";

it("reports an error in a page to the developers, without any addresses", async () => {
  const { application, page } = await openApplication();
  await page.getByText("Register", { exact: true }).waitFor();
  const reports = async () => {
    const answer = await fetch(`${application.serverAddress}/reports`, { headers: { accept: "application/json" } });
    return (await answer.json()) as Record<string, string>[];
  };
  const { length } = await reports();
  await page.evaluate(() => {
    Element.prototype.insertAdjacentHTML = () => {
      throw new Error("Could not open https://secret.test/diary?page=7");
    };
    const link = document.body.appendChild(document.createElement("a"));
    link.href = "/nothing-here";
    link.click();
  });

  await expect.poll(reports, { timeout: 5000 }).toHaveLength(length + 1);
  const [report] = await reports();
  expect(report).toMatchObject({
    kind: "unhandled_rejection",
    message: "Could not open /diary",
    script_origin: "app",
    stack: expect.stringContaining("(/assets/"),
    build_medium: "desktop",
  });
  // Searches the whole report as text, so an address in a field not listed above fails the test
  // too.
  expect(JSON.stringify(report)).not.toMatch(/secret|127\.0\.0\.1|page=7/);
});
