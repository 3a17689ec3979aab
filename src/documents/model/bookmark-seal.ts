/**
 * References to bookmarks that leave a document, for example on the clipboard. Only the document's key can create or
 * read them. Each open document has one instance, which its cards share.
 */

export interface ClipboardBookmarkSeal {
  /** A reference of 48 characters, different each time */
  seal(bookmarkId: number): Promise<string>;
  /** The bookmark's id, or null if the reference wasn't created with this key */
  open(reference: string): Promise<number | null>;
}

const VECTOR_BYTES = 12;

function toBytes(base64: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
}

/** Creates the instance for a document with this Base64 key; null without a key. */
export async function createBookmarkSeal(keyText: string | null | undefined): Promise<ClipboardBookmarkSeal | null> {
  if (!keyText) return null;
  const key = await crypto.subtle.importKey("raw", toBytes(keyText), "AES-GCM", false, ["encrypt", "decrypt"]);
  return {
    async seal(bookmarkId) {
      const iv = crypto.getRandomValues(new Uint8Array(VECTOR_BYTES));
      const id = new DataView(new ArrayBuffer(8));
      id.setBigUint64(0, BigInt(bookmarkId));
      const sealed = new Uint8Array(await crypto.subtle.encrypt({ name: "AES-GCM", iv }, key, id.buffer));
      return btoa(String.fromCharCode(...iv, ...sealed))
        .replaceAll("+", "-")
        .replaceAll("/", "_");
    },
    async open(reference) {
      if (!/^[\w-]{48}$/.test(reference)) return null;
      const bytes = toBytes(reference.replaceAll("-", "+").replaceAll("_", "/"));
      const iv = bytes.slice(0, VECTOR_BYTES);
      try {
        const opened = await crypto.subtle.decrypt({ name: "AES-GCM", iv }, key, bytes.slice(VECTOR_BYTES));
        const id = Number(new DataView(opened).getBigUint64(0));
        return Number.isSafeInteger(id) && id > 0 ? id : null;
      } catch (error) {
        if (error instanceof DOMException && error.name === "OperationError") return null;
        throw error;
      }
    },
  };
}
