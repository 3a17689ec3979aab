/**
 * Native message boxes and file dialogs. They wait until a test answers them. Without a test, they are printed and
 * closed without a choice.
 */
import type { BrowserWindow } from "./browser-window.ts";
import { windows } from "./open-pages.ts";
import { record } from "./records.ts";

type Kind = "message" | "open" | "save";

interface DialogOptions {
  title?: string;
  message?: string;
  detail?: string;
  buttons?: string[];
  defaultId?: number;
  cancelId?: number;
  [option: string]: unknown;
}

/** The state of a dialog for tests */
export interface DialogState {
  kind: Kind;
  /** The id of the window to which the dialog belongs */
  parent: number | undefined;
  options: DialogOptions;
}

/** A button by index or label, the chosen files, or null if the dialog is closed without a choice */
export type DialogAnswer = number | string | string[] | null;

const open: (DialogState & { answer(answer: DialogAnswer): void })[] = [];

function show(
  kind: Kind,
  args: [BrowserWindow | null | undefined, DialogOptions] | [DialogOptions],
): Promise<DialogAnswer> {
  const [first, second] = args;
  const options = (second ?? first) as DialogOptions;
  const parent = [...windows.values()].find((window) => window === first)?.id;
  if (!process.send) {
    const text = [options.title, options.message, options.detail].filter(Boolean).join("\n  ");
    console.log(`[Chromium runtime] This dialog can't be shown here and counts as canceled:\n  ${text}`);
    return Promise.resolve(null);
  }
  return new Promise((resolve) => {
    open.push({ kind, parent, options, answer: resolve });
  });
}

function chosenFiles(answer: DialogAnswer): string[] {
  return Array.isArray(answer) ? answer : typeof answer === "string" ? [answer] : [];
}

export const dialog = {
  async showMessageBox(...args: Parameters<typeof show>[1]): Promise<{ response: number; checkboxChecked: boolean }> {
    const { buttons = ["OK"], cancelId = 0 } = (args[1] ?? args[0]) as DialogOptions;
    const answer = await show("message", args);
    const response =
      typeof answer === "string" ? buttons.indexOf(answer) : typeof answer === "number" ? answer : cancelId;
    return { response, checkboxChecked: false };
  },
  async showOpenDialog(...args: Parameters<typeof show>[1]): Promise<{ canceled: boolean; filePaths: string[] }> {
    const filePaths = chosenFiles(await show("open", args));
    return { canceled: filePaths.length === 0, filePaths };
  },
  showErrorBox(title: string, content: string): void {
    record("dialog.showErrorBox", title, content);
    console.error(`${title}\n${content}`);
  },
};

/** Asks where to save a file with this name. Returns undefined if the user cancels. */
export async function askSavePath(name: string): Promise<string | undefined> {
  return chosenFiles(await show("save", [{ defaultPath: name }]))[0];
}

export function listDialogs(): DialogState[] {
  return open.map(({ kind, parent, options }) => ({ kind, parent, options }));
}

/** Answers the dialog that has been open for the longest time. */
export function answerDialog(answer: DialogAnswer): void {
  const state = open[0];
  if (!state) throw new Error("No dialog is open.");
  const { buttons = ["OK"] } = state.options;
  if (state.kind === "message" && typeof answer === "string" && !buttons.includes(answer)) {
    throw new Error(`The message box has no button "${answer}", only ${buttons}.`);
  }
  open.shift();
  state.answer(answer);
}
