/** The users with their own permissions for a collection. Those who have requested access come first. */
import type { CollectionMember } from "../../../shared/protocol/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSettingsGroup, fill, makeElement, makeGlyph, makeSettingsButton } from "../../core/ui/index.ts";
import { account } from "../../server/state/index.ts";
import { confirmRole, grantAccess } from "./add-person.ts";
import { changeAccess } from "./change-access.ts";

const ROLE_NAMES: Record<CollectionMember["role"], string> = {
  read: "[[read =cstror]]",
  write: "[[write =cstrow]]",
  admin: "[[admin =cstroa]]",
};

const STATUS_NAMES: Record<CollectionMember["status"], string> = {
  pending: "[[waiting =cststw]]",
  approved: "[[approved =cststa]]",
  denied: "[[denied =cststd]]",
};

export function addPeople(body: HTMLElement, signal: AbortSignal): void {
  const group = addSettingsGroup(body);
  const head = makeElement("div", "settingsRow");
  const message = makeElement("p", "settingsStatus");
  message.role = "status";
  const list = makeElement("ul", "peopleList");
  // The second click of a double click would approve or remove the next person.
  list.addEventListener("click", (event) => event.detail === 2 && event.stopPropagation(), { capture: true });
  const add = makeSettingsButton({
    label: "[[Add User =tn8uk1y]]",
    async press() {
      const email = await grantAccess();
      if (!email || signal.aborted) return;
      message.textContent = fill(lang("[[{email} has access now. =cstadd]]"), { email });
      show();
    },
  });
  head.append(makeElement("h4", "", lang("[[People and permissions =d3szp0i]]")), add);
  group.append(head, message, list);

  const show = () => {
    const people = account.web_feed_access ?? [];
    list.replaceChildren(...people.map((person) => makePerson(person, act)));
    if (!people.length) list.append(makeElement("li", "settingsHint", lang("[[Nobody yet. =cstnob]]")));
  };
  const act = async (work: () => ReturnType<typeof changeAccess>) => {
    message.textContent = "";
    // Also takes the focus from the button that was pressed.
    list.inert = true;
    await work();
    list.inert = false;
    if (signal.aborted) return;
    show();
    // Not a button in the list, because pressing the key again would remove somebody.
    if (document.activeElement === document.body) add.focus({ preventScroll: true });
  };
  body.addEventListener("activated", show, { signal });
  show();
}

function makePerson(
  { email, role, status, user_id }: CollectionMember,
  act: (work: () => ReturnType<typeof changeAccess>) => Promise<void>,
): HTMLElement {
  const line = makeElement("li", status);
  const entry = { user_id, role };
  line.append(
    makeElement("span", "", email),
    makeElement("small", "", `${lang(ROLE_NAMES[role])}, ${lang(STATUS_NAMES[status])}`),
  );
  if (status === "pending") {
    const answer = (status: "approved" | "denied") =>
      act(() => changeAccess("web_feed_access_status", { ...entry, status }));
    const deny = makeSettingsButton({ label: "[[Deny =cstden]]", press: () => answer("denied") });
    deny.classList.add("plain");
    const approve = makeSettingsButton({
      label: "[[Approve =cstapp]]",
      press: async () => (await confirmRole(role)) && answer("approved"),
    });
    for (const button of [deny, approve]) button.ariaLabel = `${button.textContent}: ${email}`;
    const buttons = makeElement("div", "settingsButtons");
    buttons.append(deny, approve);
    line.append(buttons);
  }
  const remove = makeElement("button", "iconButton small captureFocus basic-tooltip");
  remove.type = "button";
  remove.dataset["title"] = lang("[[Remove =d6a1f0]]");
  remove.ariaLabel = `${remove.dataset["title"]}: ${email}`;
  remove.append(makeGlyph("M18 6 6 18M6 6l12 12"));
  remove.addEventListener("click", () => void act(() => changeAccess("web_feed_access_remove", entry)));
  line.append(remove);
  q(line).find(".captureFocus").captureFocus();
  return line;
}
