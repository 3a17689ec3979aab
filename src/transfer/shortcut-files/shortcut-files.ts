/** The format of shortcuts to web pages on each system */

export type ShortcutPlatform = "windows" | "macos" | "linux";

interface ShortcutFormat {
  extension: string;
  /** The system's name in the readme file of the archive */
  label: string;
  write(title: string, address: string): string;
}

const ENTITIES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&apos;",
};

const PROPERTY_LIST = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
<key>URL</key>
<string>`;

const DESKTOP_ESCAPES: Readonly<Record<string, string>> = { "\\": "\\\\", "\n": "\\n", "\r": "\\r", "\t": "\\t" };

function desktopText(text: string): string {
  return text.replace(/[\\\n\r\t]/g, (character) => DESKTOP_ESCAPES[character]!);
}

/** Windows reads these files in a regional encoding, so other characters have to be escaped as in browsers. */
function plainAddress(address: string): string {
  return /^[\u0020-\u007e]*$/.test(address) ? address : (URL.parse(address)?.href ?? address);
}

export const SHORTCUT_FORMATS: Readonly<Record<ShortcutPlatform, ShortcutFormat>> = {
  windows: {
    extension: ".url",
    label: "Windows (.url)",
    write: (_title, address) => `[InternetShortcut]\r\nURL=${plainAddress(address)}\r\n`,
  },
  macos: {
    extension: ".webloc",
    label: "macOS (.webloc)",
    write(_title, address) {
      const text = address.replace(/[&<>"']/g, (character) => ENTITIES[character]!);
      return `${PROPERTY_LIST}${text}</string>\n</dict>\n</plist>\n`;
    },
  },
  linux: {
    extension: ".desktop",
    label: "Linux (.desktop)",
    write: (title, address) =>
      `[Desktop Entry]\nVersion=1.0\nType=Link\nName=${desktopText(title)}\nURL=${desktopText(address)}\nIcon=text-html\n`,
  },
};

/** Returns the content of the readme file at the top of every archive. */
export function shortcutReadme(platform: ShortcutPlatform): string {
  const lines = [
    "Dovenix bookmark shortcut export",
    "",
    `Target: ${SHORTCUT_FORMATS[platform].label}`,
    "",
    "Unzip this file and open the exported shortcut files from your filesystem.",
    "Folder and file names were sanitized for filesystem safety. Your Dovenix bookmark data was not changed.",
    "",
  ];
  if (platform === "linux") {
    lines.push('Some desktops open a shortcut only after you have chosen "Allow Launching" in its menu.', "");
  }
  return lines.join("\n");
}
