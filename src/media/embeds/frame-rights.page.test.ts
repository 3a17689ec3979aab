import { expect, it } from "vitest";
import { allowIframeFeature, limitFrame } from "./frame-rights.ts";

it("grants frames what players need, but no access to the surrounding page", () => {
  const frame = document.createElement("iframe");
  limitFrame(frame, { allow: ["web-share"], sandbox: ["allow-downloads"] });
  expect(frame.allow).toBe("autoplay; fullscreen; encrypted-media; picture-in-picture; web-share");
  expect([...frame.sandbox]).toContain("allow-downloads");
  expect([...frame.sandbox].filter((word) => /top-navigation|modals/.test(word))).toEqual([]);
});

it("passes on the system's media keys only if the browser supports that", () => {
  const allowed = (features: readonly string[], before: string, name: "iframe" | "video" = "iframe") => {
    const element = document.createElement(name);
    element.setAttribute("allow", before);
    Object.defineProperty(document, "featurePolicy", { configurable: true, value: { features: () => features } });
    allowIframeFeature(element);
    Reflect.deleteProperty(document, "featurePolicy");
    return element.getAttribute("allow");
  };
  expect(allowed(["autoplay"], "autoplay")).toBe("autoplay");
  expect(allowed(["mediasession"], "autoplay")).toBe("autoplay; mediasession");
  expect(allowed(["mediasession"], "")).toBe("mediasession");
  expect(allowed(["mediasession"], "", "video")).toBe("");
});
