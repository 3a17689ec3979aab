/** Shared by all objects of the runtime that send events to the main process. */
import { EventEmitter } from "node:events";

export interface PlatformEvent {
  readonly defaultPrevented: boolean;
  preventDefault(): void;
}

/** Returns an event whose handlers can prevent the default action. `fields` are its additional members. */
export function createEvent<Fields extends object>(fields?: Fields): PlatformEvent & Fields {
  let prevented = false;
  const event = {
    get defaultPrevented() {
      return prevented;
    },
    preventDefault() {
      prevented = true;
    },
  };
  return Object.assign(event, fields) as PlatformEvent & Fields;
}

/**
 * An emitter that rejects listeners for events that it never sends, because otherwise they would silently have no
 * effect.
 */
export class RuntimeEmitter extends EventEmitter {
  constructor(owner: string, events: readonly string[]) {
    super();
    this.on("newListener", (name) => {
      if (name === "newListener" || name === "removeListener" || events.includes(String(name))) return;
      throw new Error(`The Chromium runtime never sends the event "${String(name)}" of ${owner}.`);
    });
  }
}
