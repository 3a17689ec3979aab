/** Says for a moment how many items have changed elsewhere since somebody last looked at this window. */
import { requestServices } from "../request-services.ts";
import type { AccountSession } from "./account-session.ts";

const SHOWN_FOR = 4000;

export class ChangeToast {
  readonly #session: AccountSession;
  #dismiss = () => {};

  constructor(session: AccountSession) {
    this.#session = session;
    session.left.addEventListener("abort", () => this.#dismiss(), { once: true });
  }

  /** Takes the place of an earlier one. Shows nothing for no items. */
  show(count: number): void {
    if (!count || !this.#session.isOpen) return;
    this.#dismiss();
    const { lang } = requestServices();
    const toast = document.createElement("div");
    toast.className = "changeToast floating";
    toast.role = "status";
    toast.textContent =
      count === 1
        ? lang("[[1 item changed in another window =sytoa1]]")
        : lang("[[{count} items changed in other windows =sytoa2]]").replace("{count}", String(count));
    document.body.append(toast);
    const timer = setTimeout(() => this.#dismiss(), SHOWN_FOR);
    this.#dismiss = () => {
      clearTimeout(timer);
      toast.remove();
    };
  }
}
