/**
 * The queues of nodes. While a node is paused, calls that chains make for it wait here in order. A loop adds a chain's
 * calls again. Members with a gate ask `queueGate` whether they may run; `timing.ts` has the members that pause and
 * loop.
 */
import { copyChain, entriesOf, fill, isObject, type RecordedCall } from "./chain.ts";
import type { QChain } from "./index.ts";

/** A call with this among its arguments doesn't wait. */
export const BYPASS_QUEUE: unique symbol = Symbol("BYPASS_QUEUE");

/** Added before the token of a waiting call, so that no parameter of a member receives the token. */
const PADDING = [undefined, undefined, undefined, undefined, undefined];

type Chain = QChain<unknown>;

interface WaitingCall extends RecordedCall {
  readonly chain: Chain;
  /** The nodes for which the call waits. It is in the queue of each. */
  readonly nodes: readonly object[];
}

interface NodeQueue {
  waiting: WaitingCall[];
  /** Identifies the node's current pause. */
  pause?: object;
  /**
   * Set while a waiting call or the callback of a pause runs: how many of the waiting calls it has added. They come
   * before the others, as if they had been written in place of the callback.
   */
  ownCalls?: number;
  /** The chain that loops on this node */
  loop?: Chain;
}

const queues = new WeakMap<object, NodeQueue>();

function queueOf(node: unknown): NodeQueue | undefined {
  return queues.get(node as object);
}

function queuesOf(nodes: readonly unknown[]): NodeQueue[] {
  return nodes.map(queueOf).filter((queue) => queue !== undefined);
}

/** Creates a queue for every node of the chain. */
export function openQueues(chain: Chain): void {
  for (const node of entriesOf(chain)) {
    if (isObject(node) && !queues.has(node)) queues.set(node, { waiting: [] });
  }
}

/** Removes the queues and everything that waits in them. */
export function closeQueues(chain: Chain): void {
  emptyQueues(chain);
  for (const node of entriesOf(chain)) queues.delete(node as object);
}

/** Removes all waiting calls and loops. */
export function emptyQueues(chain: Chain): void {
  for (const queue of queuesOf(entriesOf(chain))) {
    queue.waiting = [];
    if (queue.loop) endLoop(queue.loop);
  }
}

/** Whether a member may run now. If so, the chain keeps only the nodes that don't have to wait. */
export function queueGate(chain: Chain, name: string, args: readonly unknown[]): boolean {
  let free = 0;
  while (free < chain.length && !queues.has(chain[free] as object)) free++;
  if (free === chain.length) return true;
  const ready = readyNodes(chain, name, args);
  if (ready.length && ready.length < chain.length) fill(chain, ready);
  return ready.length > 0;
}

/** The nodes for which a call can be made now. For the others, it is queued. */
export function readyNodes(chain: Chain, name: string, args: readonly unknown[]): unknown[] {
  const nodes = entriesOf(chain);
  if (chain.loopOn === 0 || chain.withoutQueueOn) return nodes;
  const ready: unknown[] = [];
  const waiting: object[] = [];
  let isRecorded = !chain.loopOn;
  for (const node of nodes) {
    const queue = queueOf(node);
    if (queue && queue.ownCalls === undefined) {
      if (!isRecorded) chain.loopBuffer = [...chain.loopBuffer, { name, args }];
      isRecorded = true;
      // Calls that wait without a pause are left over from a waiting call that failed.
      if (!chain.loopOn && queue.waiting.length) makeWaitingCalls([node as object]);
    }
    if (queue?.pause) waiting.push(node as object);
    else ready.push(node);
  }
  if (waiting.length) {
    const isWhole = waiting.length === nodes.length;
    const call: WaitingCall = { chain: isWhole ? chain : copyChain(chain, waiting), nodes: waiting, name, args };
    for (const queue of queuesOf(waiting)) {
      queue.waiting.splice(queue.ownCalls ?? queue.waiting.length, 0, call);
      if (queue.ownCalls !== undefined) queue.ownCalls++;
    }
  }
  return ready;
}

/**
 * Pauses the queues of the nodes. Returns a function that ends the pause: it runs its callback and then the waiting
 * calls, unless another pause has started since.
 */
export function pause(nodes: readonly unknown[]): (callback?: () => void) => void {
  const token = {};
  for (const queue of queuesOf(nodes)) queue.pause = token;
  return (callback = () => {}) => {
    const ended = nodes.filter((node): node is object => queueOf(node)?.pause === token);
    for (const queue of queuesOf(ended)) queue.pause = undefined;
    try {
      runForNodes(nodes, callback);
    } finally {
      makeWaitingCalls(ended);
      repeatLoops(ended);
    }
  };
}

/** Ends the pauses of nodes, whatever they are waiting for. */
export function endPauses(nodes: readonly unknown[]): void {
  pause(nodes)();
}

/** Runs a waiting call, or the callback of a pause, for these nodes. */
export function runForNodes(nodes: readonly unknown[], work: () => void): void {
  const resting = queuesOf(nodes).filter((queue) => queue.ownCalls === undefined);
  for (const queue of resting) queue.ownCalls = 0;
  try {
    work();
  } finally {
    for (const queue of resting) queue.ownCalls = undefined;
  }
}

/** Makes the waiting calls of these nodes, up to their next pause. */
function makeWaitingCalls(nodes: readonly object[]): void {
  const turn = new Set(nodes);
  for (const node of turn) {
    for (let call = nextCall(node); call && turn.has(node); call = nextCall(node)) {
      // Nodes that a chain has paused together continue together, so that the call is made only once for all of them.
      const together = [...turn].filter((other) => nextCall(other) === call);
      for (const queue of queuesOf(together)) queue.waiting.shift();
      try {
        makeCall(call, together);
      } catch (error) {
        // The current caller isn't responsible for this error. The calls waiting behind it run with the next call for
        // the node.
        reportError(error);
        for (const other of together) turn.delete(other);
      }
    }
  }
}

function nextCall(node: object): WaitingCall | undefined {
  const queue = queueOf(node);
  return queue?.pause ? undefined : queue?.waiting[0];
}

function makeCall({ chain, nodes, name, args }: WaitingCall, ready: readonly object[]): void {
  const chains = ready.length === nodes.length ? [chain] : ready.map((node) => partOf(chain, node));
  runForNodes(ready, () => {
    for (const receiver of chains) {
      const member = (receiver as unknown as Record<string, (...args: unknown[]) => unknown>)[name];
      member?.call(receiver, ...args, ...PADDING, BYPASS_QUEUE);
    }
  });
}

const parts = new WeakMap<Chain, Map<object, Chain>>();

/**
 * A chain for nodes that continue separately, because they wait longer than others of their chain. It has its own
 * conditions.
 */
function partOf(chain: Chain, node: object): Chain {
  const known = parts.get(chain) ?? new Map<object, Chain>();
  const part = known.get(node) ?? copyChain(chain, [node]);
  parts.set(chain, known.set(node, part));
  return part;
}

/** Records the chain's next calls. They are made `count` times in total. */
export function startLoop(chain: Chain, count: number): void {
  openQueues(chain);
  for (const queue of queuesOf(entriesOf(chain))) queue.loop = chain;
  chain.loopOn = count;
}

/** Repeats the loops that all their nodes have completed. */
function repeatLoops(nodes: readonly object[]): void {
  for (const chain of new Set(queuesOf(nodes).map(({ loop }) => loop))) {
    while (chain?.loopOn && chain.length && entriesOf(chain).every(isIdle)) {
      const { loopOn, loopCount, loopBuffer } = chain;
      // Without a pause, an endless loop would freeze the page.
      const isEndless = loopOn === Number.POSITIVE_INFINITY && !loopBuffer.some(({ name }) => name === "delay");
      if (!loopBuffer.length || loopOn <= loopCount + 1 || isEndless) {
        endLoop(chain);
        break;
      }
      chain.loopCount++;
      const looping = entriesOf(chain) as object[];
      const calls = loopBuffer.map((call): WaitingCall => ({ ...call, chain, nodes: looping }));
      for (const queue of queuesOf(looping)) queue.waiting.push(...calls);
      makeWaitingCalls(looping);
    }
  }
}

function isIdle(node: unknown): boolean {
  const queue = queueOf(node);
  return !queue?.pause && !queue?.waiting.length;
}

function endLoop(chain: Chain): void {
  for (const queue of queuesOf(entriesOf(chain))) if (queue.loop === chain) queue.loop = undefined;
  chain.loopOn = 0;
  chain.loopCount = 0;
  chain.loopBuffer = [];
}
