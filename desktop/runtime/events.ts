/** What all objects of the runtime share that send events to the main process. */
import { EventEmitter } from "node:events";

export interface PlatformEvent {
  readonly defaultPrevented: boolean;
  preventDefault(): void;
}

/** An event whose handlers may stop what follows; `fields` are its further members. */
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

/** An emitter that refuses listeners for events it can never send: a silent one would look like a fault elsewhere. */
export class RuntimeEmitter extends EventEmitter {
  constructor(owner: string, events: readonly string[]) {
    super();
    this.on("newListener", (name) => {
      if (name === "newListener" || name === "removeListener" || events.includes(String(name))) return;
      throw new Error(`The Chromium runtime never sends the event "${String(name)}" of ${owner}.`);
    });
  }
}
