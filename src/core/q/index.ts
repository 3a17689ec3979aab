/**
 * `q`, the chain library by which pages reach their document: `q(".row").addClass("new").delay(500).removeClass("new")`.
 *
 * `q` makes a chain of what a selector finds, what markup makes or what it is given. Most members give the chain back, so
 * that calls can be strung together, and a chain keeps the type of its elements. It takes that from the tag name in the
 * selector or the markup, `q("input.name")`, or from the nodes that it is made of.
 *
 * Texts of users, servers and pages go in with `plainText`, `attr` or `new Text()`, translated ones too. What reads markup
 * (`q`, `html`, `text`, `append` and others) takes literals and the results of `markup` alone: the type-checker refuses any
 * other string and says what to do instead (`markup.ts`).
 *
 * Each file here declares the members that it defines. Other subsystems add theirs in the same way:
 *
 *     declare module "../core/q/index.ts" {
 *       interface QChain<Entry> {
 *         shake(): this;
 *       }
 *       interface QStatic {
 *         uploadFile?(file: File): void;
 *       }
 *     }
 *     plugin("shake", function () {
 *       return this.addClass("shake").delay(1000).removeClass("shake");
 *     });
 *     q.uploadFile = (file) => send(file);
 */
import "./conditions.ts";
import "./content.ts";
import "./events.ts";
import "./forms.ts";
import "./placing.ts";
import "./traversal.ts";
import type { ChainState } from "./chain.ts";
import { q } from "./q.ts";
import * as statics from "./statics.ts";

/** The nodes, or other values, that `q` was asked for, with the members that act on all of them. */
export interface QChain<Entry = HTMLElement> extends ChainState {
  readonly [index: number]: Entry;
  /** Number of entries. */
  readonly length: number;
}

type Statics = typeof statics;

/** The members of `q` itself. */
export interface QStatic extends Statics {}

Object.assign(q, statics);

export type { EasingName } from "./easings.ts";
export type { HookList } from "./functions.ts";
export { type Markup, markup, ownMarkup, type Translated } from "./markup.ts";
export { inTurn, plugin } from "./plugin.ts";
export type { ScrollViewport } from "./scroll-viewport.ts";
export { q };
