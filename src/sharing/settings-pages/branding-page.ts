/**
 * "Branding": the owner's logo and links, and the QR code for opening the collection on a phone, each in a corner of
 * the page
 */
import { lang } from "../../core/texts/index.ts";
import { addSettingsGroup, addSettingsRow, makeElement } from "../../core/ui/index.ts";
import { account, followSetting, isOn, saveSetting } from "../../server/state/index.ts";
import { brandingQrOptions } from "../visitors/index.ts";
import { LinkListEditor, normalizeLinkUrl } from "./link-list-editor.ts";
import { addPictureRow } from "./picture-row.ts";
import {
  addColor,
  addCorner,
  addNumber,
  addSettingSwitch,
  addTextSetting,
  makeChoiceButtons,
} from "./setting-lines.ts";

/**
 * Fills the settings page for the branding widget and the QR code that visitors see. Both halves
 * have the same structure: a switch stays visible, and the fields that depend on it sit in a
 * container that is hidden while the switch is off. Most rows are tied to a setting by its key and
 * store their own changes. The logo is uploaded by a separate procedure and written into the
 * settings here, and the links have an editor that must be kept in step with the stored text.
 */
export function mountBrandingPage(body: HTMLElement, signal: AbortSignal): void {
  addWidget(body, signal);
  addQrCode(body, signal);
}

function addWidget(body: HTMLElement, signal: AbortSignal): void {
  const group = addSettingsGroup(body, "[[Branding widget =kio003]]");
  const shown = {
    name: "[[Show widget =kio004]]",
    hint: "[[Public display widget with the selected logo, wordmark, and links. =kio056]]",
  };
  addSettingSwitch(group, "branding.enabled", shown, signal);
  const fields = makeElement("div");
  group.append(fields);
  followSetting(
    "branding.enabled",
    (value) => {
      // Hiding keeps the rows and what they contain, so switching the widget on again brings them
      // back unchanged.
      fields.hidden = !isOn(value);
    },
    signal,
  );

  addPictureRow(fields, {
    text: {
      name: "[[Logo =kio005]]",
      hint: "[[Image shown in the public branding widget and Kiosk attract screen. =kio057]]",
    },
    proc: "web_feed_logo",
    icon: () => String(account.settings.branding["logo"] ?? ""),
    // Runs with the new picture and writes it straight into the settings in memory. The widget and
    // the kiosk screen are then refreshed by hand, each only if its function is present on the
    // account.
    stored(icon) {
      account.settings.branding["logo"] = icon;
      account.applyPublicBranding?.();
      account.applyKioskSettings?.();
    },
  });
  const wordmark = {
    name: "[[Wordmark =kio006]]",
    hint: "[[Short name or label beside the public branding logo. =kio058]]",
  };
  addTextSetting(fields, "branding.wordmark", wordmark, 80, signal);
  addLinks(fields, signal);
  addCorner(fields, "branding.position", "[[Position =kio008]]", signal);
  const hidden = {
    name: "[[Hide while browsing =kio055]]",
    hint: "[[Hides the branding widget after a visitor opens folders or bookmark details. =kio061]]",
  };
  addSettingSwitch(fields, "branding.hideWhenBrowsing", hidden, signal, { removes: true });
}

function addLinks(holder: HTMLElement, signal: AbortSignal): void {
  const field = makeElement("div", "settingsField linkList");
  const root = makeElement("div");
  const hint = lang(
    "[[Public links in the branding widget, such as a homepage, support page, or event page. =kio059]]",
  );
  field.append(makeElement("span", "label", lang("[[Links =d6a250]]")), root, makeElement("p", "settingsHint", hint));
  holder.append(field);
  // The links text that the editor displays, either loaded or typed. It starts as undefined, which
  // is also what a setting without a value can be, so comparing the texts alone could skip the
  // first fill. That is why the check below also requires the editor to have children.
  let shown: unknown;
  const editor = new LinkListEditor({
    root,
    onSave(text) {
      // Has to be set before saving. When the setting then reports this same text, the follower
      // recognizes it and doesn't rebuild the list under the user's cursor.
      shown = text;
      void saveSetting("branding.links", text);
    },
  });
  followSetting(
    "branding.links",
    (text) => {
      // The editor's own changes are already displayed, and the user may be typing the next link.
      if (text === shown && editor.$root.childElementCount) return;
      shown = text;
      editor.setValue(text);
    },
    signal,
  );
}

function addQrCode(body: HTMLElement, signal: AbortSignal): void {
  const group = addSettingsGroup(body, "[[QR code =kio054]]");
  const shown = {
    name: "[[Show QR code =kio024]]",
    hint: "[[QR code on the public Collection for opening it on another device. =kio062]]",
  };
  addSettingSwitch(group, "branding.qrEnabled", shown, signal);
  const fields = makeElement("div");
  group.append(fields);
  followSetting(
    "branding.qrEnabled",
    (value) => {
      fields.hidden = !isOn(value);
    },
    signal,
  );

  const name = "[[QR target =kio025]]";
  const places = { collection: "[[Collection =d6a1e9]]", custom: "[[Custom URL =kio026]]" };
  // The choice stores "collection" or "custom". The field for the custom address below depends on
  // the second value.
  addSettingsRow(fields, { name }, makeChoiceButtons("branding.qrTarget", name, { places }, signal));
  const custom = {
    name: "[[Custom QR URL =kio027]]",
    hint: "[[Custom web address used by the QR code. =kio064]]",
  };
  // Eight characters less than the limit, in case "https://" has to be added
  const address = addTextSetting(fields, "branding.qrCustomUrl", custom, 492, signal, normalizeLinkUrl);
  followSetting(
    "branding.qrTarget",
    (target) => {
      // Shown for "custom" alone, so a target that was never stored hides the field too. The
      // address itself isn't cleared and is there again when the user switches back.
      address.hidden = target !== "custom";
    },
    signal,
  );
  addCorner(fields, "branding.qrPosition", "[[QR position =kio028]]", signal);
  // The size can be set from 72 to 240 pixels, with 118 as the standard value.
  const size = { least: 72, most: 240, standard: 118, unit: " px" };
  addNumber(fields, "branding.qrSize", "[[QR size =bezgha]]", size, signal);
  addColor(fields, "branding.qrBackgroundColor", "[[QR background color =d6a2fg]]", "#ffffff", signal);
  // If nothing is stored, an older switch may determine the value.
  const { backgroundTransparency: standard } = brandingQrOptions(account.settings.branding);
  // The standard value is worked out once, when the page is mounted, and doesn't follow later
  // changes of the settings. Unlike the size, this number is given no lower bound of its own here.
  const transparency = { most: 100, standard, unit: "%" };
  addNumber(
    fields,
    "branding.qrBackgroundTransparency",
    "[[QR background transparency =d6a2fi]]",
    transparency,
    signal,
  );
  addColor(fields, "branding.qrCodeColor", "[[QR code color =d6a2fk]]", "#000000", signal);
}
