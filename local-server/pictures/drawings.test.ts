import { EventEmitter } from "node:events";
import { expect, it, vi } from "vitest";
import { renderSvg } from "./drawings.ts";

vi.mock("node:worker_threads", () => ({
  Worker: class extends EventEmitter {
    constructor() {
      super();
      process.nextTick(() => this.emit("error", new Error("No memory")) && this.emit("exit"));
    }
    unref() {}
  },
}));

it("doesn't mistake a server that can't render for an invalid image, which would delete its icon", async () => {
  const print = vi.spyOn(console, "error").mockReturnValue();
  await expect(renderSvg(Buffer.from("<svg></svg>"))).rejects.toThrow("No memory");
  expect(print).toHaveBeenCalledOnce();
});
