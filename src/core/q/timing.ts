/** Members for timing: pauses that delay the later calls of a chain, and loops that repeat them */
import { entriesOf, isChain, makeChain } from "./chain.ts";
import type { QChain } from "./index.ts";
import { alwaysQueued, defineMembers } from "./plugin.ts";
import {
  BYPASS_QUEUE,
  closeQueues,
  emptyQueues,
  endPauses,
  openQueues,
  pause,
  queueGate,
  readyNodes,
  runForNodes,
  startLoop,
} from "./queue.ts";
import { type DelayArgument, parseDelayArguments, startTimer } from "./timers.ts";

declare module "./index.ts" {
  interface QChain<Entry> {
    /**
     * Makes later calls for these nodes wait while the nodes are paused. With `off`, discards the waiting calls and
     * never waits again.
     */
    queue(off?: boolean): this;
    /**
     * Pauses the nodes: `q(row).addClass("new").delay(500).removeClass("new")`. A callback runs at the end, once for
     * each node. In a group, which is named by a text, a new pause ends the earlier ones. The arguments can be in any
     * order.
     */
    delay(...args: DelayArgument<(this: QChain<Entry>) => unknown>[]): this;
    /** Later calls on this chain don't wait for pauses. */
    withoutQueue(): this;
    /** Later calls wait for pauses again. */
    withQueue(): this;
    /** Discards the waiting calls of these nodes and ends their loops. */
    dequeue(): this;
    /** Ends the pause of one node, or of all, and makes the waiting calls. */
    queueNext(node?: object): this;
    /** The same as `queueNext`. */
    resumeQueue(node?: object): this;
    /** Repeats the following calls, `count` times in total or endlessly: `loop(3).addClass("on").delay(200)…` */
    loop(count?: number): this;
    /**
     * Calls a function when it is its turn, with the chain as `this`. If it returns 0, false or "", the following calls
     * act on nothing.
     */
    sync<Args extends unknown[]>(run: (this: QChain<Entry>, ...args: Args) => unknown, ...args: Args): QChain<Entry>;
    /** Calls a function when it is its turn, but not before the running code has ended. */
    defer(run: (this: QChain<Entry>) => unknown): this;
  }
}

/** Results of a `sync` callback that end the chain */
const REFUSALS: ReadonlySet<unknown> = new Set([0, false, "", "0"]);

function resume(this: QChain, node?: object): QChain {
  if (!this.withoutQueueOn) endPauses(node ? [node] : entriesOf(this));
  return this;
}

defineMembers({
  queue(off) {
    if (off) closeQueues(this);
    else openQueues(this);
    return this;
  },
  delay(...args) {
    const { milliseconds, callback, group } = parseDelayArguments(args);
    openQueues(this);
    const isNext = (args as unknown[]).includes(BYPASS_QUEUE);
    const nodes = isNext ? entriesOf(this) : readyNodes(this, "delay", [milliseconds, callback, group]);
    if (!nodes.length && this.length) return this;
    const end = pause(this.withoutQueueOn ? [] : nodes);
    const callEach = () => {
      if (!nodes.length) (callback as (() => unknown) | undefined)?.();
      else for (let count = nodes.length; count > 0; count--) callback?.call(this);
    };
    // If another timer of the group replaces this pause, it still has to end, or its nodes would wait forever.
    startTimer(milliseconds, () => end(callEach), group, end);
    return this;
  },
  withoutQueue() {
    this.withoutQueueOn = true;
    return this;
  },
  withQueue() {
    this.withoutQueueOn = false;
    return this;
  },
  dequeue() {
    emptyQueues(this);
    return this;
  },
  queueNext: resume,
  resumeQueue: resume,
  loop(count = Number.POSITIVE_INFINITY) {
    startLoop(this, count);
    return this;
  },
  defer(run) {
    // While it waits, it is queued as a `sync`, which doesn't need a pause of its own.
    if (!queueGate(this, "sync", [run])) return this;
    return this.delay(0, run, undefined, BYPASS_QUEUE as never);
  },
});

defineMembers(
  {
    sync(run, ...args) {
      let result: unknown;
      runForNodes(entriesOf(this), () => {
        result = run.apply(this, args);
      });
      return REFUSALS.has(result) ? makeChain() : this;
    },
  },
  alwaysQueued,
);

/** Repeats calls on the chain it is called on, or on a new one of the root element. */
export function loop(this: unknown, count?: number): QChain {
  const chain = isChain(this) ? (this as QChain) : makeChain([document.documentElement]);
  return chain.loop(count);
}

/** `queueNext` for the chain it is called on, or for one node */
export function queueNext<Receiver>(this: Receiver, node?: object): Receiver {
  if (isChain(this)) this.queueNext(node);
  else if (node) endPauses([node]);
  return this;
}
