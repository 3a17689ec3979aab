/** Shows a header that isn't pinned while the pointer is near the top of the window or the focus is in the header. */
import { account } from "../server/state/index.ts";

/** The distance from the top at which the pointer shows the header, in pixels */
const NEAR = 60;
/** The distance within which the header stays when the focus leaves it */
const STAYING_DISTANCE = 40;

/** The user is typing in the header, or one of its controls has opened something that would disappear with it. */
const CONTROL_IN_USE = 'input:focus, [aria-expanded="true"]';

/** Listens to pointer and focus events until the signal aborts. */
export function revealHeader(header: HTMLElement, signal: AbortSignal): void {
  let lastPointerY = 100;

  const show = (isShown: boolean) => {
    header.classList.toggle("over", isShown);
    account.topMenuOpen = isShown;
  };
  const follow = ({ clientY, target }: MouseEvent) => {
    lastPointerY = clientY;
    if (account.settingsOpen) show(false);
    else if (account.boolSearchOpen || clientY < NEAR || (target instanceof Node && header.contains(target)))
      show(true);
    else if (!header.querySelector(CONTROL_IN_USE)) show(false);
  };

  window.addEventListener("mousemove", follow, { signal });
  document.documentElement.addEventListener("mouseleave", follow, { signal });
  header.addEventListener("focusin", () => header.classList.add("over"), { signal });
  header.addEventListener(
    "focusout",
    () => {
      if (lastPointerY >= STAYING_DISTANCE && !account.boolSearchOpen) header.classList.remove("over");
    },
    { signal },
  );
}
