/*
 * Checks the row model and the zoom spring without a document or real time. startStrip gives the
 * model a clock, frame requests and a renderer made of local variables. A test changes the model,
 * lets time pass, and reads the recorded frames, the snapshot or a layout computed for the current
 * time. Time moves through pass, which also runs requested frames, so an animation stands still
 * until pass is called. The two tests of the spring alone hand it their own times.
 */
import { describe, expect, it } from "vitest";
import { type PanelStripFrame, PanelStripMotion, type StripLengths } from "./panel-strip-motion.ts";
import { ZoomNotchSpring } from "./zoom-notch-spring.ts";

/** Returns the model with a clock that only the test advances. */
function startStrip(lengths: Partial<StripLengths> = {}) {
  const pending = new Map<number, () => void>();
  const frames: PanelStripFrame[] = [];
  let now = 1000;
  let serial = 0;
  const motion = new PanelStripMotion({
    now: () => now,
    requestFrame(callback) {
      serial++;
      pending.set(serial, callback);
      return serial;
    },
    cancelFrame: (id) => pending.delete(id),
    render: (frame) => frames.push(frame),
    viewportWidth: 1000,
    ...lengths,
  });
  return {
    motion,
    pending,
    frames,
    /** Advances the clock, with a frame every 10 ms as long as one is requested. */
    pass(time: number) {
      for (const end = now + time; now < end; ) {
        now = Math.min(end, now + 10);
        // Running a callback usually requests the next frame. Copying and clearing first keeps
        // that request for the next step; clearing afterwards would lose it and stop the
        // animation.
        const callbacks = [...pending.values()];
        pending.clear();
        for (const callback of callbacks) callback();
      }
    },
    // Computes the layout afresh without publishing, so it shows the current time, but uses the
    // scale of the latest publish.
    at: (index: number) => motion.layoutAt(now).panels[index]!,
  };
}

const panels = (count: number, width = 300, first = 0) =>
  Array.from({ length: count }, (_, index) => ({ id: String(first + index), width }));

describe("layout", () => {
  it("centers a narrow row, but keeps its gaps", () => {
    const { at, motion } = startStrip({ gapStart: 100, gapEnd: 20 });
    expect(motion.layoutAt(0)).toMatchObject({ extent: 1000, maximum: 0, panels: [] });
    motion.addPanels(panels(1), "instant");
    // 700 pixels are free, and half of that lies between the gaps: 350.
    expect([at(0).left, motion.following]).toEqual([350, true]);
    motion.addPanels(panels(1, 560, 1), "instant");
    // Now 140 pixels are free. Half would be 70, so the start gap of 100 wins, which still leaves
    // 40 at the end.
    expect(at(0).left).toBe(100);
    motion.addPanels(panels(1, 21, 2), "instant");
    // 881 pixels of panels and 120 of gaps exceed the viewport by 1, so the row scrolls and, as it
    // follows its end, moves to 1.
    expect(motion.snapshot).toMatchObject({ extent: 1001, maximum: 1, left: 1, leading: 100 });
  });

  it("leaves room to center the outer panels of a snapping row", () => {
    const { motion } = startStrip();
    motion.configure({ snapEnabled: true, panelGap: 10 });
    motion.addPanels(panels(4), "instant");
    // Centering a panel of 300 takes (1000 - 300) / 2 = 350 on both sides. With 1230 pixels of
    // content the extent is 1930, which leaves 930 to scroll.
    expect(motion.snapshot).toMatchObject({ leading: 350, gapEnd: 350, maximum: 930 });
    expect(motion.snapshot!.panels.map(({ left }) => left)).toEqual([350, 660, 970, 1280]);
  });

  it("refuses invalid panels and lengths, and a whole batch if one of its panels is invalid", () => {
    const { motion } = startStrip();
    // The duplicate comes last, after two valid panels. IDs and widths are checked before the
    // first entry is stored, so the list is still empty at the end.
    expect(() => motion.addPanels([...panels(2), ...panels(1)])).toThrow(new TypeError("Panel IDs must be unique"));
    expect(() => motion.addPanels([{ id: "a", width: -1 }])).toThrow(RangeError);
    expect(() => motion.addPanels(panels(1), "fast" as "instant")).toThrow(TypeError);
    expect(() => motion.configure({ gapEnd: Number.NaN })).toThrow(/^gapEnd/);
    // The alignment is checked before the panel is looked up, so this throws although no panel "0"
    // exists.
    expect(() => motion.reveal("0", { align: "top" as "start" })).toThrow("Invalid reveal alignment");
    expect(motion.entries).toEqual([]);
  });
});

describe("entering", () => {
  it("grows panels one after the other, and shows each when it has its full width", () => {
    const { motion, pass, at } = startStrip();
    motion.addPanels(panels(3), "sequence");
    motion.addPanels(panels(1, 300, 3));
    // A panel starts when the content of those before it appears, 75 ms apart here. The last one
    // is ordinary and has no growth time, so its start and contentStart are both 225.
    expect(motion.entries.map(({ start }) => start - 1000)).toEqual([0, 75, 150, 225]);
    expect(motion.entries.map(({ contentStart }) => contentStart - 1000)).toEqual([75, 150, 225, 225]);
    pass(80);
    expect(at(0)).toMatchObject({ fraction: 1, appearance: { visible: true, opacity: 0 } });
    expect(at(1).appearance.visible).toBe(false);
    pass(1000);
    expect(at(0).appearance.opacity).toBeGreaterThan(0.99);
    // Four panels and two gaps of 40 make 1280, 280 more than the viewport.
    expect(motion.snapshot).toMatchObject({ left: 280, following: true });
  });

  it("requests one frame at a time, and none once nothing moves", () => {
    const { frames, motion, pass, pending } = startStrip();
    motion.batch(() => {
      motion.addPanels(panels(2));
      motion.addPanels(panels(2, 300, 2), "sequence");
    });
    // Commits inside the batch return early, and the one at its end draws once and requests one
    // frame.
    expect([frames.length, pending.size]).toEqual([1, 1]);
    pass(3000);
    const drawn = frames.length;
    expect(pending.size).toBe(0);
    pass(3000);
    expect(frames.length).toBe(drawn);
  });

  it("ends at once with reduced motion, even if that is turned on during an animation", () => {
    const { motion, at, pending } = startStrip();
    motion.addPanels(panels(5), "sequence");
    motion.reveal("2");
    motion.configure({ reducedMotion: true });
    expect(at(4)).toMatchObject({ width: 300, appearance: { opacity: 1, translateY: 0 } });
    // Panel 2 starts at 40 + 600 = 640, so centering gives 640 - 500 + 150 - 20 = 270. The
    // motion's start becomes minus infinity, so the commit in configure finishes it without
    // another frame.
    expect([motion.revealMotion, motion.left, pending.size]).toEqual([null, 270, 0]);
    motion.reveal("0", { align: "start" });
    expect(motion.left).toBe(0);
    motion.addPanels(panels(1, 300, 5), "sequence");
    expect(at(5).width).toBe(300);
  });
});

describe("the row's position", () => {
  // Panel 2 starts at 640. Alignment "end" gives 640 + 300 + 40 - 1000 = -20, which is clamped to
  // 0. With panel 5 as the reference, half of 400 replaces half of 300: 640 - 500 + 200 = 340.
  it.each([
    ["start", {}, 600],
    ["end", {}, 0],
    ["center", {}, 270],
    ["center", { offset: 0, referenceId: "5" }, 340],
  ] as const)("reveals a panel with alignment %s %o", (align, options, left) => {
    const { motion, pass } = startStrip();
    motion.addPanels([...panels(5), { id: "5", width: 400 }], "instant");
    motion.reveal("2", { align, ...options });
    pass(360);
    expect(motion.snapshot).toMatchObject({ left, following: false, active: false });
  });

  it("stops when the user takes over, and then follows the row's end only if it is in view", () => {
    const { motion, pass, pending } = startStrip();
    motion.addPanels(panels(8), "instant");
    motion.reveal("0");
    pass(100);
    motion.interrupt();
    const { left } = motion;
    expect(left).toBeGreaterThan(0);
    // The interruption doesn't cancel the frame already requested. That frame runs once, finds
    // nothing moving and requests no other.
    pass(500);
    expect([motion.left, pending.size]).toEqual([left, 0]);
    motion.addPanels(panels(1, 300, 8), "instant");
    expect(motion.left).toBe(left);
    motion.jumpTo(99_999);
    motion.addPanels(panels(1, 300, 9), "instant");
    expect(motion.left).toBe(motion.snapshot!.maximum);
    // No animation is running here, so only `away` makes the row stop following. It then stays at
    // the old maximum, 300 short of the new one.
    motion.interrupt({ away: true });
    motion.addPanels(panels(1, 300, 10), "instant");
    expect(motion.left).toBe(motion.snapshot!.maximum - 300);
  });

  // The panels are centered at 0, 300, 600, 900 and 1200. From 80 pixels per second on, only
  // panels ahead in the fling's direction count, so 20 goes to 300 although 0 is nearer. A speed
  // of 3600 reaches 600 pixels further, to 620, and the nearest center is 600.
  it.each([
    ["the nearest panel", 160, 0, 300],
    ["the first of two equally near panels", 150, 0, 0],
    ["the next panel after a slow fling to the right", 20, 100, 300],
    ["the previous panel after a slow fling to the left", 290, -100, 0],
    ["the panel that a fast fling reaches", 20, 3600, 600],
  ])("snaps to %s", (_name, from, velocity, target) => {
    const { frames, motion, pass } = startStrip();
    motion.configure({ snapEnabled: true });
    motion.addPanels(panels(5), "instant");
    motion.beginPan();
    motion.panTo(from);
    const before = frames.length;
    motion.endPan(velocity);
    pass(1000);
    expect(motion.left).toBe(target);
    // The row never overshoots the panel
    const way = frames.slice(before).map(({ left }) => Math.sign(target - left));
    // Each sign tells on which side of the target a frame lies. Frames exactly on it give 0 and
    // are left out.
    expect(new Set(way.filter((side) => side !== 0))).toEqual(new Set([Math.sign(target - from)]));
  });

  it("draws again if the model is changed while it is being drawn", () => {
    const { frames, motion, pass } = startStrip();
    motion.addPanels(panels(8), "instant");
    const push = frames.push.bind(frames);
    let isAsked = false;
    frames.push = (frame) => {
      if (!isAsked) {
        // Set before the call, because reveal draws at once and comes back into this function.
        isAsked = true;
        motion.reveal("0", { align: "start" });
      }
      return push(frame);
    };
    motion.resize("0", 200);
    pass(500);
    // The inner drawing requests a frame while the outer one is unfinished. The outer commit must
    // look at the latest snapshot, which is active; going by its own finished frame would cancel
    // the reveal.
    expect(motion.left).toBe(0);
  });
});

describe("zoom", () => {
  it("moves one notch per pinch, stays where the fingers leave it, and stretches beyond the last notch", () => {
    const spring = new ZoomNotchSpring();
    let now = 0;
    const rest = () => {
      now += 2000;
      return Number(spring.sample(now).toFixed(3));
    };
    const pinch = (to: number) => {
      spring.begin(100, now);
      spring.move(to, now);
      const held = rest();
      spring.release(now);
      return [held, rest()];
    };
    // Closing the fingers by 45 moves one notch, and by 95 still just one. At the last notch the
    // scale gives way to 0.22 while held and returns to 0.25 on release. Opening by 22.5 stops
    // halfway between 0.25 and 0.5.
    expect(pinch(55)).toEqual([0.5, 0.5]);
    expect(pinch(5)).toEqual([0.25, 0.25]);
    expect(pinch(5)).toEqual([0.22, 0.25]);
    expect(pinch(122.5)).toEqual([0.375, 0.375]);
    expect(spring.begin(0, now)).toBe(false);
    expect(() => new ZoomNotchSpring({ pinchDistancePerNotch: 1 })).toThrow(RangeError);
  });

  it("reaches the same scale at every frame rate", () => {
    // With a step of 200 the loop body never runs, so a single sample has to match many small
    // ones.
    const scales = [1000 / 240, 7, 40, 200].map((step) => {
      const spring = new ZoomNotchSpring();
      spring.begin(100, 0);
      spring.move(55, 0);
      for (let now = step; now < 200; now += step) spring.sample(now);
      return spring.sample(200);
    });
    for (const scale of scales) expect(scale).toBeCloseTo(scales[0]!, 3);
  });

  it("keeps the point between the fingers in place, and centers a clicked point", () => {
    const { motion, pass } = startStrip();
    motion.configure({ zoomEnabled: true, snapEnabled: true });
    motion.addPanels(panels(20), "instant");
    motion.jumpTo(2000);
    // The leading space has to be subtracted, as it changes with the zoom: 350 at full size, but
    // 425 at half size, where panels are 150 wide.
    const pointAt = (x: number) => (motion.left + x - motion.snapshot!.leading) / motion.scale;
    const point = pointAt(300);
    motion.beginPinch(100, 300);
    motion.movePinch(55, 300);
    pass(1000);
    expect([motion.scale, pointAt(300)]).toEqual([0.5, expect.closeTo(point, 6)]);
    motion.endPinch();
    motion.snapToNearest();
    const clicked = pointAt(700);
    // This also ends the snap requested before, which would otherwise pull the row to a panel and
    // away from the clicked point.
    motion.zoomInAt(700);
    pass(2000);
    expect([motion.scale, pointAt(500)]).toEqual([1, expect.closeTo(clicked, 6)]);
  });

  it("snaps after the zoom has come to rest", () => {
    const { motion, pass } = startStrip();
    motion.configure({ zoomEnabled: true, snapEnabled: true });
    motion.addPanels(panels(20), "instant");
    motion.beginPinch(100, 300);
    motion.movePinch(70, 300);
    motion.endPinch();
    motion.snapToNearest();
    // The zoom is still moving after the release, so the snap is only noted. A target computed now
    // would be wrong at the final scale.
    expect([motion.snapAfterZoom, motion.revealMotion]).toEqual([true, null]);
    pass(3000);
    const { left, panels: shown, viewportWidth } = motion.snapshot!;
    const middles = shown.map((panel) => panel.left + panel.width / 2 - viewportWidth / 2 - left);
    expect(Math.min(...middles.map(Math.abs))).toBeLessThan(0.01);
  });
});

it("draws nothing while disconnected, and everything as soon as it is connected again", () => {
  const { frames, motion, pass, pending } = startStrip();
  motion.addPanels(panels(3), "sequence");
  const stale = [...pending.values()];
  motion.disconnect();
  const drawn = frames.length;
  motion.resize("0", 100);
  // Runs the cancelled callbacks anyway, as if a frame arrived late. They must return without
  // drawing.
  for (const callback of stale) callback();
  pass(100);
  expect(frames.length).toBe(drawn);
  motion.connect();
  // Connecting draws immediately. The new width was stored while disconnected, and disconnecting
  // had already ended the growth, so the other panels have their full width.
  expect(frames.at(-1)!.panels.map(({ width }) => width)).toEqual([100, 300, 300]);
});
