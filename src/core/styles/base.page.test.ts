import { afterEach, describe, expect, it } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import "./base.css";
import "../ui/xyselect.css";

const CLEAR = "rgba(0, 0, 0, 0)";

afterEach(() => {
  document.body.replaceChildren();
  document.documentElement.className = document.body.className = "";
});

describe("the background", () => {
  const grounds = () => [getComputedStyle(document.documentElement), getComputedStyle(document.body)];
  const layer = () => getComputedStyle(document.body, "::before");

  function show(classes: string, isManager: boolean): void {
    document.documentElement.className = classes;
    document.body.className = `reducedMotion ${classes}`;
    document.body.innerHTML = isManager ? '<main id="bookmarkManagerScrollViewport"></main>' : "<main></main>";
  }

  it.each([
    "desktop-overlay-popover desktop-appearance-solid",
    "desktop-appearance-transparent",
    "desktop-appearance-blur",
  ])("is a layer of the manager with %s, and hidden by a picture", (classes) => {
    show(`desktop ${classes}`, true);
    expect(grounds().map((ground) => ground.backgroundColor)).toEqual([CLEAR, CLEAR]);
    expect(layer().backgroundColor).toBe("rgb(32, 32, 34)");
    document.body.classList.add("has-background-image");
    expect(grounds().map((ground) => ground.backgroundColor)).toEqual([CLEAR, CLEAR]);
    expect(layer().content).toBe("none");
  });

  it("is plain on all other pages", () => {
    show("desktop desktop-overlay-popover desktop-appearance-blur", false);
    expect(grounds().map((ground) => ground.backgroundColor)).toEqual(["rgb(32, 32, 34)", "rgb(32, 32, 34)"]);
    expect(layer().content).toBe("none");
  });
});

it("draws a focus ring for the keyboard, never for a click", async () => {
  document.body.innerHTML = '<input><button type="button">One</button><button type="button">Two</button>';
  const ring = () => getComputedStyle(document.activeElement!).outlineStyle;
  await userEvent.click(document.querySelector("input")!);
  expect(ring()).toBe("none");
  await userEvent.click(document.querySelector("button")!);
  expect(ring()).toBe("none");
  await userEvent.keyboard("{Tab}");
  expect(document.activeElement?.textContent).toBe("Two");
  expect(ring()).toBe("solid");
});

it("shows the focus and active controls in high-contrast modes", async () => {
  const force = (value: string) =>
    cdp().send("Emulation.setEmulatedMedia", { features: [{ name: "forced-colors", value }] });
  document.body.innerHTML =
    '<input><input><div class="xyselect-value-1"><div class="switch"></div></div><div><div class="switch"></div></div>';
  await force("active");
  try {
    await userEvent.click(document.querySelector("input")!);
    const edges = () => [...document.querySelectorAll("input")].map((field) => getComputedStyle(field).outlineWidth);
    // The width of lines is animated.
    await expect.poll(edges).toEqual(["2px", "1px"]);
    const fills = [...document.querySelectorAll(".switch")].map((each) => getComputedStyle(each).backgroundColor);
    expect(fills[0]).not.toBe(fills[1]);
  } finally {
    await force("");
  }
});
