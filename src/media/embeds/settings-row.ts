/** The switch for all players of other providers in the settings */
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSwitchRow, type SettingsRow } from "../../core/ui/index.ts";
import { account, bindSwitch, isPublicPage } from "../../server/state/index.ts";
import { allowsMedia, setMediaEmbedsEnabled } from "./consent.ts";

export const mediaEmbedsRow: SettingsRow = {
  page: "security",
  group: "pages",
  place: 20,
  // Visitors of a collection decide for each provider, where its player would be shown.
  isShown: () => !isPublicPage(),
  mount(holder, signal) {
    const control = addSwitchRow(holder, "mediaEmbed", {
      name: "[[Third-party widgets =stmedi]]",
      hint: "[[Their providers can see what you watch and may set cookies. =stmedh]]",
    });
    const save = async (place: number) => {
      if (place && account.key_check && !(await isSure(signal))) return;
      await setMediaEmbedsEnabled(place ? 1 : 0);
    };
    bindSwitch(control, "mediaEmbed", { isOn: allowsMedia, save }, signal);
  },
};

/** The owner of an encrypted account may not want to reveal its content to providers. */
async function isSure(signal: AbortSignal): Promise<boolean> {
  const answer = await ask(
    lang("[[Enable third-party widgets? =wgset1]]"),
    lang(
      "[[Media embeds load content from third-party servers (YouTube, Instagram, etc). These services will be able to see your IP address and may set cookies.\n\nWhile your bookmark data remains encrypted, some of the URLs you view will be sent to these third parties when embeds load.\n\nAre you sure you want to enable media embeds? =d6a306]]",
    ),
    [
      { label: lang("[[Cancel =b4995d]]"), value: false },
      { label: lang("[[Enable =wgset2]]"), value: true, primary: true },
    ],
    signal,
  );
  return answer === true;
}
