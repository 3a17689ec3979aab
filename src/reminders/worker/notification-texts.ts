/**
 * The texts of the service worker. It has no page and therefore no translation tables, and uses the browser's language.
 */
import type { LanguageCode } from "../../../shared/language/index.ts";

const REMINDER_NOTIFICATION_TRANSLATIONS: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  de: {
    "8olwbh": "Lesezeichen-Erinnerung",
    e3t9ug: "Erinnerung:",
    "6e1so1": "Sie haben eine Lesezeichen-Erinnerung",
  },
  es: { "8olwbh": "Recordatorio de marcador", e3t9ug: "Recordatorio:", "6e1so1": "Tienes un recordatorio de marcador" },
  fr: { "8olwbh": "Rappel de favori", e3t9ug: "Rappel :", "6e1so1": "Vous avez un rappel de favori" },
} satisfies Record<Exclude<LanguageCode, "en">, object>;

/** The text of the first marker in this language, otherwise in English. A text without a marker doesn't change. */
export function swLang(markedText: string, language: string): string {
  const [, english, id] = /\[\[([^\]\r\n]*?) =([a-z\d]{6,7})\]\]/i.exec(markedText) ?? [];
  if (english === undefined) return markedText;
  return REMINDER_NOTIFICATION_TRANSLATIONS[language]?.[id!.toLowerCase()] ?? english;
}

export interface ReminderNotificationText {
  title: string;
  prefix: string;
  fallback: string;
}

export function getReminderNotificationText(): ReminderNotificationText {
  const [language = ""] = navigator.language.toLowerCase().split("-");
  return {
    title: swLang("[[Bookmark Reminder =8olwbh]]", language),
    prefix: swLang("[[Reminder: =e3t9ug]]", language),
    fallback: swLang("[[You have a bookmark reminder =6e1so1]]", language),
  };
}
