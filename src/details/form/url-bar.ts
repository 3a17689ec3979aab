/** The address of a bookmark. */

export interface UrlBarOptions {
  url?: string;
  editable?: boolean;
  name?: string;
  placeholder?: string;
  stackId?: number;
  parentId?: number;
  getDestination?(url: string): string;
  openDestination?(url: string): void;
  canOpenDestination?(url: string): boolean;
}

export declare class UrlBar {
  readonly $container: HTMLElement;
  readonly $input: HTMLInputElement;
  static loadCss(): Promise<void>;
  constructor(options?: UrlBarOptions);
  setUrl(url: string): this;
  /** Follows what somebody types. */
  bindUrlChange(): this;
  appendTo(element: Element): this;
  refreshState(): void;
}

/** Makes a row with an address that can only be read and copied. */
export declare function createReadOnlyUrlRow(url: string): HTMLElement;
