/** The question before a provider's player is loaded for the first time. It is shown in place of the player. */
import type { ConsentAction } from "../../../shared/protocol/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";

export interface ConsentDialogOptions {
  /** The name of the provider, or of the kind of media */
  name: string;
  /** The media is a file or stream, so there is no provider whose name the user would know. */
  direct?: boolean;
  onChoose(choice: ConsentAction): void;
}

type Action = readonly [label: string, className: string, run: (button: HTMLButtonElement) => void];

/** Asks in a media row. The focus follows when the question goes back and forth. */
export function showWidgetConsentDialog(row: HTMLElement, options: ConsentDialogOptions, restoreFocus = false): void {
  const { direct, name, onChoose } = options;
  const notice = direct
    ? lang("[[The hosting site may collect data when this media loads. =wgr004]]")
    : lang("[[$1 may collect data when its player loads. =wgr005]]").replace("$1", name);
  const buttons = fill(
    row,
    lang("[[Show $1 here? =wgh001]]").replace("$1", name),
    [notice, disclosure(options)],
    [
      [lang("[[Enable this widget =wgc00e]]"), "embed-consent-primary", () => onChoose("allow")],
      [lang("[[Leave disabled =wgc00c]]"), "plain", () => confirmDenial(row, options)],
      [lang("[[Enable all =wgc00f]]"), "plain", () => void enableAll(onChoose)],
    ],
  );
  if (restoreFocus) q(buttons[1]!).smartFocus();
}

function confirmDenial(row: HTMLElement, options: ConsentDialogOptions): void {
  const title = lang("[[Leave $1 disabled? =wgh002]]").replace("$1", options.name);
  const text = lang("[[They will stay hidden until you turn Third-party widgets off and on in Settings. =wgd002]]");
  const [cancel] = fill(
    row,
    title,
    [text],
    [
      [lang("[[Cancel =b4995d]]"), "plain", () => showWidgetConsentDialog(row, options, true)],
      [lang("[[Leave disabled =wgc00c]]"), "", () => options.onChoose("deny")],
    ],
  );
  q(cancel!).smartFocus();
}

async function enableAll(onChoose: ConsentDialogOptions["onChoose"]): Promise<void> {
  const isSure = await ask(
    lang("[[Enable all current and future widgets? =wga001]]"),
    lang("[[Players from every service will then load right away, including services added later. =wga002]]"),
    [
      { label: lang("[[Cancel =b4995d]]"), value: false },
      { label: lang("[[Enable all =wgc00f]]"), value: true, primary: true },
    ],
  );
  if (isSure) onChoose("allowAll");
}

function fill(
  row: HTMLElement,
  title: string,
  content: readonly (string | HTMLElement)[],
  actions: readonly Action[],
): HTMLButtonElement[] {
  const buttons = actions.map(([label, className, run]) => {
    const button = makeElement("button", `button ${className}`, label);
    button.type = "button";
    button.addEventListener("click", () => run(button));
    return button;
  });
  const bar = makeElement("div", "embed-consent-actions embed-consent-choices");
  bar.append(...buttons);
  row.classList.add("embed-consent");
  row.replaceChildren(
    makeElement("h4", "", title),
    ...content.map((part) => (typeof part === "string" ? makeElement("p", "", part) : part)),
    bar,
  );
  for (const button of row.querySelectorAll("button")) q(button).captureFocus();
  return buttons;
}

function disclosure({ direct, name }: ConsentDialogOptions): HTMLElement {
  const root = makeElement("div", "embed-consent-disclosure");
  const toggle = makeElement("button", "embed-consent-read-more");
  toggle.type = "button";
  const panel = makeElement("div");
  const list = makeElement("ul");
  const collected = [
    lang("[[Device and location information =dvpqna]]"),
    lang("[[Content viewed and interactions =cvuxpi]]"),
    lang("[[Cookies and other identifiers =ckidnt]]"),
  ];
  list.append(...collected.map((text) => makeElement("li", "", text)));
  const who = direct
    ? lang("[[Like visiting its site, the media host may collect: =wgc007]]")
    : lang("[[Like visiting its site, $1 may collect: =wgc008]]").replace("$1", name);
  const promise = lang("[[Dovenix does not share your login, account details or other bookmarks. =wgc009]]");
  panel.append(makeElement("p", "", promise), makeElement("p", "", who), list);
  const open = (isOpen: boolean) => {
    panel.hidden = !isOpen;
    toggle.ariaExpanded = String(isOpen);
    toggle.textContent = isOpen ? lang("[[Read less =rdless]]") : lang("[[Read more =vlmore]]");
  };
  toggle.addEventListener("click", () => open(panel.hidden === true));
  open(false);
  root.append(toggle, panel);
  return root;
}
