/** The notice list of each editable view, from its opening to its end */
import type { DetailsPart, DetailsView } from "../view/index.ts";
import { LinkDetailsEventLog } from "./event-log.ts";

const logs = new WeakMap<DetailsView, LinkDetailsEventLog>();

export function eventLogOf(view: DetailsView): LinkDetailsEventLog | undefined {
  return logs.get(view);
}

export const noticeList: DetailsPart = {
  build(view) {
    if (view.isEditable) logs.set(view, new LinkDetailsEventLog(view.$linkDetails));
  },
  close(view, options) {
    logs.get(view)?.destroy(options);
    logs.delete(view);
  },
};
