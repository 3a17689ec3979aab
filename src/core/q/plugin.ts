/** Defines the members of chains: those of the library and, through `q.plugin`, those of the other subsystems. */
import { members } from "./chain.ts";
import type { QChain } from "./index.ts";
import { BYPASS_QUEUE, queueGate } from "./queue.ts";

type AnyFunction = (...args: never[]) => unknown;

export type MemberName = {
  [Name in keyof QChain]-?: Name extends string ? (QChain[Name] extends AnyFunction ? Name : never) : never;
}[keyof QChain];

type AnyBody = (this: QChain, ...args: never[]) => unknown;

/** What implements a member: its declared type, or any function where that is overloaded. */
type MemberBody<Member> = Member extends (...args: infer Args) => infer Result
  ? ((...args: Args) => Result) extends Member
    ? (this: QChain, ...args: Args) => Result
    : AnyBody
  : AnyBody;

type MemberBodies = { [Name in MemberName]?: MemberBody<QChain[Name]> };

/** Whether a call waits while its nodes pause. */
type Gate = (args: readonly unknown[]) => boolean;

/** The gate of members that change the page. */
export const inTurn: Gate = () => true;

/** The gate of members that read without the argument at this place, and write with it: reading can't wait. */
export function inTurnWith(place: number): Gate {
  return (args) => args[place] !== undefined && args[place] !== null;
}

const atOnce: Gate = () => false;

/**
 * Adds a member to every chain, or the same one under several names; an earlier one of that name is replaced. It is
 * declared in the interface `QChain`. It does nothing while the chain's condition is false or after `or` has run.
 */
export function plugin<Name extends MemberName>(
  name: Name | readonly Name[],
  body: MemberBody<QChain[Name]>,
  gate = atOnce,
): void {
  for (const one of typeof name === "string" ? [name] : name) define(one, body as AnyFunction, gate);
}

/** Adds members of the library. */
export function defineMembers(bodies: MemberBodies, gate = atOnce): void {
  for (const [name, body] of Object.entries(bodies)) define(name, body as AnyFunction, gate);
}

function define(name: string, body: AnyFunction, gate: Gate): void {
  const act = body as (this: QChain, ...args: unknown[]) => unknown;
  const isElse = name === "else";
  // Conditions wait first of all: what waits ahead of them may turn the one that is in force.
  const isCondition = isElse || name === "if";
  members[name] = function (this: QChain, ...args: unknown[]): unknown {
    if (this.orFired) return this;
    if (isCondition && !hasTurn(this, name, args)) return this;
    if (!isElse && !this.conditions[this.condition_count]) return this;
    if (!isCondition && gate(args) && !hasTurn(this, name, args)) return this;
    return act.apply(this, args);
  };
}

function hasTurn(chain: QChain, name: string, args: unknown[]): boolean {
  const token = args.indexOf(BYPASS_QUEUE);
  if (token < 0) return queueGate(chain, name, args);
  // No member may take the token for an argument of its own.
  args.length = token;
  return true;
}
