/**
 * Signs in another device to the open account without its password, with a QR code to scan or a link to copy. Opened
 * from the settings. It shows a code while that is valid, and asks the server whether the other device has used it.
 */
import "./device-sign-in.css";
import { DEVICE_CODE_LIFE, DEVICE_CODE_PATHS } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { InterstitialDialog } from "../../core/interstitial-dialog/index.ts";
import { hard_message, showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { createQrSvgDataUri } from "../../core/qr-code/index.ts";
import { isFramed } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { copyTextWithTooltip, fill, makeElement, makeGlyph } from "../../core/ui/index.ts";
import { requestQrAuth } from "./request-qr-auth.ts";

type Mode = keyof typeof DEVICE_CODE_PATHS;

interface DeviceSignInCode {
  code: string;
  monitor: string;
  /** In milliseconds */
  deadline: number;
}

/** How often the server is asked, and the minimum interval, in milliseconds */
const PERIOD = 3000;
const MIN_PAUSE = 100;

const COPY =
  "M10 8h10a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H10a2 2 0 0 1-2-2V10a2 2 0 0 1 2-2zM4 16a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h10a2 2 0 0 1 2 2";

const TEXTS = {
  qr: {
    title: "[[Log in another device =qrltit]]",
    message: "[[Scan a code with its camera to open your account there without a password. =qrlmsg]]",
    detail: "[[Anyone who scans the code can open your account, so make sure that nobody is watching. =qrldet]]",
    start: "[[Show QR code =qrlsta]]",
    creating: "[[Creating your QR code... =qrl007]]",
    countdown: "[[New code in {time}. =qrlcou]]",
    cancelFailure: "[[The QR code could not be canceled. It will expire by itself. =qrlcaf]]",
  },
  link: {
    title: "[[Log in with a link =qrktit]]",
    message: "",
    detail: "[[For another browser or device of yours. Anyone with the link can open your account. =qrkdet]]",
    start: "[[Create sign-in link =qrl033]]",
    creating: "[[Creating your link … =qrkcre]]",
    countdown: "[[Valid for another {time}. =qrkcou]]",
    cancelFailure: "[[The link could not be canceled. It will expire by itself. =qrkcaf]]",
  },
} as const satisfies Record<Mode, Record<string, string>>;

const FAILED = "[[This did not work. Please check your network and come back to this window. =qrlfai]]";
const EXPIRED = "[[This link has expired. Close this window to make a new one. =qrkexp]]";

/** Shows a QR code that opens the account with this hash. Resolves with the function that closes the panel. */
export function showQrLogin(account: string, returnFocus?: HTMLElement): Promise<() => void> {
  return new DeviceSignIn("qr", account, returnFocus).open();
}

/** Shows a link that opens the account with this hash. Resolves with the function that closes the panel. */
export function showLoginLink(account: string, returnFocus?: HTMLElement): Promise<() => void> {
  return new DeviceSignIn("link", account, returnFocus).open();
}

class DeviceSignIn {
  readonly #mode: Mode;
  readonly #account: string;
  readonly #returnFocus: HTMLElement | undefined;
  readonly #closed = new AbortController();
  readonly #panel = makeElement("div");
  readonly #image = makeElement("img");
  readonly #status = makeElement("p", "deviceLoginStatus");
  readonly #field = makeElement("input", "textInputBox captureFocus");
  readonly #copy = makeElement("button", "button copyUrlButton basic-tooltip captureFocus");
  #dialog: InterstitialDialog | undefined;
  #isStarted = false;
  #isRefreshing = false;
  #code: DeviceSignInCode | undefined;
  /** The picture of the current code */
  #picture = "";
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(mode: Mode, account: string, returnFocus?: HTMLElement) {
    this.#mode = mode;
    this.#account = account;
    this.#returnFocus = returnFocus;
  }

  get #isLink(): boolean {
    return this.#mode === "link";
  }

  get #isClosed(): boolean {
    return this.#closed.signal.aborted;
  }

  async open(): Promise<() => void> {
    // A page that shows this one in a frame could trick the user into pressing its buttons.
    if (isFramed()) throw new Error("Other devices can't be signed in while this page is in a frame of another site.");
    const { detail, message, start, title } = TEXTS[this.#mode];
    const dialog = await InterstitialDialog.open({
      className: "deviceSignIn",
      title: lang(title),
      message: lang(message),
      detail: lang(detail),
      actions: [
        { label: lang("[[Cancel =b4995d]]"), className: "secondary" },
        { label: lang(start), className: "primary", close: false, onClick: () => this.#start() },
      ],
      onClose: () => this.#close(),
    });
    this.#dialog = dialog;
    this.#fillPanel(dialog.$template.find(".interstitialDialogDetail")[0]!);
    this.#focusCross();

    const { signal } = this.#closed;
    const close = () => dialog.close();
    document.body.addEventListener("unload", close, { signal });
    window.addEventListener("pagehide", close, { signal });
    document.addEventListener("visibilitychange", () => document.hidden || void this.#refresh(), { signal });
    return close;
  }

  #fillPanel(detail: HTMLElement): void {
    const panel = this.#panel;
    panel.className = this.#isLink ? "deviceLoginLinkPanel" : "deviceLoginQrPanel";
    panel.hidden = true;
    this.#status.role = "status";
    this.#image.alt = lang("[[Scan to sign in =qrl004]]");
    this.#image.hidden = true;
    detail.after(panel);
    if (!this.#isLink) {
      panel.append(this.#image, this.#status);
      return;
    }
    this.#field.readOnly = true;
    this.#field.ariaLabel = lang("[[Sign-in link =qrl037]]");
    this.#copy.type = "button";
    this.#copy.disabled = true;
    this.#copy.ariaLabel = lang("[[Copy link =qrl038]]");
    this.#copy.dataset["title"] = lang("[[Copy link =qrl038]]");
    this.#copy.append(makeGlyph(COPY));
    this.#copy.addEventListener("click", (event) => void this.#copyLink(event));
    const row = makeElement("div", "deviceLoginLinkRow");
    row.append(this.#field, this.#copy);
    panel.append(row, this.#status);
    q(this.#field).captureFocus();
    q(this.#copy).captureFocus();

    const checklist = makeElement("ul", "deviceLoginChecklist");
    const points = [
      "[[Opens your account without a password. =qrkch1]]",
      "[[Works once. =qrkch2]]",
      "[[Expires in five minutes. =qrl052]]",
    ];
    for (const point of points) {
      const mark = makeElement("span", "deviceLoginChecklistMark", "✓");
      mark.ariaHidden = "true";
      const item = makeElement("li");
      item.append(mark, makeElement("span", "", lang(point)));
      checklist.append(item);
    }
    panel.after(checklist);
  }

  #focusCross(): void {
    this.#dialog?.$template.find(".interstitialDialogClose").smartFocus();
  }

  #start(): void {
    if (this.#isClosed || this.#isStarted) return;
    this.#isStarted = true;
    const root = this.#dialog!.$template;
    root.addClass("started").find(".interstitialDialogActions").addClass("hidden");
    const detail = this.#isLink
      ? `${lang("[[Copy this link and paste it into the browser where you want to sign in. =qrl040]]")} ${lang("[[You can close this window after copying it. The link stays valid until it is used or expires. =qrl053]]")}`
      : lang("[[Scan only with your own device. Don't share this code. =qrl003]]");
    root.find(".interstitialDialogDetail").plainText(detail);
    if (!this.#isLink) {
      root
        .find(".interstitialDialogMessage")
        .plainText(lang("[[Open the camera on the other device, and point it at the code. =qrlhow]]"));
    }
    this.#panel.hidden = false;
    this.#focusCross();
    void this.#refresh();
  }

  /** Requests and shows the state of the code, or creates the next one. */
  async #refresh(): Promise<void> {
    if (!this.#isStarted || this.#isClosed || this.#isRefreshing) return;
    this.#isRefreshing = true;
    clearTimeout(this.#timer);
    try {
      const pause = await this.#update();
      if (pause !== undefined && !this.#isClosed) this.#timer = setTimeout(() => void this.#refresh(), pause);
    } catch (error) {
      console.warn("The sign-in code for another device could not be updated.", error);
      if (!this.#isClosed) this.#showFailure();
    } finally {
      this.#isRefreshing = false;
    }
  }

  /** Updates the code. Returns the time until the next update in milliseconds, undefined if there is none. */
  async #update(): Promise<number | undefined> {
    if (this.#code && !(await this.#follow(this.#code))) return undefined;
    if (this.#isClosed) return undefined;
    const isNew = !this.#code;
    if (isNew) await this.#make();
    const code = this.#code as DeviceSignInCode | undefined;
    if (this.#isClosed || !code) return undefined;

    const address = new URL(serverAddress).origin + DEVICE_CODE_PATHS[this.#mode] + code.code;
    if (this.#isLink) {
      if (Date.now() >= code.deadline) return this.#expire();
      this.#field.value = address;
      this.#copy.disabled = false;
      if (isNew) q(this.#copy).smartFocus();
    } else {
      this.#picture ||= await createQrSvgDataUri(address);
      if (this.#isClosed) return undefined;
      this.#image.src = this.#picture;
      this.#image.hidden = Date.now() >= code.deadline;
    }
    const left = Math.max(0, code.deadline - Date.now());
    const seconds = Math.round(left / 1000);
    const time = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
    // Screen readers only announce how long a new code is valid, not the whole countdown.
    this.#say(fill(lang(TEXTS[this.#mode].countdown), { time }), isNew);
    return Math.min(PERIOD, Math.max(MIN_PAUSE, left));
  }

  /** Asks the server for the state of a code. Returns whether to continue, with this code or the next one. */
  async #follow(held: DeviceSignInCode): Promise<boolean> {
    const { code, deadline, monitor } = held;
    if (Date.now() >= deadline) {
      if (this.#isLink) {
        this.#expire();
        return false;
      }
      this.#image.hidden = true;
    }
    const { state } = await requestQrAuth("status", { code, monitor });
    if (this.#isClosed) return false;
    if (state === "used") {
      // Reset before closing, which would otherwise cancel the code a second time.
      this.#code = undefined;
      this.#dialog!.close();
      await this.#cancel(held);
      showHardMessage(lang("[[The other device is logged in. =qrldon]]"));
      return false;
    }
    if (state !== "expired") return true;
    if (this.#isLink) {
      this.#expire();
      return false;
    }
    await this.#cancel(held);
    this.#code = undefined;
    this.#picture = "";
    return true;
  }

  async #make(): Promise<void> {
    this.#image.hidden = true;
    this.#say(lang(TEXTS[this.#mode].creating));
    const deadline = Date.now() + DEVICE_CODE_LIFE;
    const { code, monitor } = await requestQrAuth("start", { account: this.#account, confirm: "1" });
    if (!code || !monitor) throw new Error("The server hasn't created a sign-in code.");
    if (this.#isClosed) await this.#cancel({ code, monitor });
    else this.#code = { code, monitor, deadline };
  }

  #say(text: string, isAnnounced = true): void {
    this.#status.ariaLive = isAnnounced ? "polite" : "off";
    this.#status.textContent = text;
  }

  #expire(): undefined {
    this.#field.value = "";
    this.#copy.disabled = true;
    this.#say(lang(EXPIRED));
  }

  #showFailure(): void {
    this.#image.hidden = true;
    this.#image.removeAttribute("src");
    this.#field.value = "";
    this.#copy.disabled = true;
    this.#say(lang(FAILED));
  }

  async #copyLink(event: MouseEvent): Promise<void> {
    if (!this.#code || this.#isClosed || Date.now() >= this.#code.deadline) return;
    const onError = (error: unknown) => console.warn("The sign-in link could not be copied.", error);
    const isCopied = await copyTextWithTooltip(this.#field.value, event, {
      placement: "element",
      zIndex: 1000001,
      onError,
    });
    if (isCopied || this.#isClosed) return;
    q(this.#field).smartFocus();
    this.#field.select();
    showHardMessage(lang("[[The link could not be copied. It is selected, so you can copy it yourself. =qrkcop]]"));
  }

  #close(): void {
    if (this.#isClosed) return;
    this.#closed.abort();
    clearTimeout(this.#timer);
    // A copied link stays valid.
    if (this.#code && !this.#isLink) void this.#cancel(this.#code);
    if (this.#returnFocus?.isConnected) q(this.#returnFocus).smartFocus();
  }

  async #cancel({ code, monitor }: Pick<DeviceSignInCode, "code" | "monitor">): Promise<void> {
    try {
      await requestQrAuth("cancel", { code, monitor });
    } catch (error) {
      console.warn("A sign-in code could not be canceled.", error);
      // Without a priority, the filter doesn't show this, because the code soon expires by itself.
      hard_message(lang(TEXTS[this.#mode].cancelFailure));
    }
  }
}
