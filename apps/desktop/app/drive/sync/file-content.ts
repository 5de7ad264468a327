// What a file holds, in the form in which it travels to the service: text as text, anything else as bytes in base64.

import { isTextFile } from '#shared/files/folder-sync.ts';

export interface FileContent {
  isText: boolean;
  /** The text, or the bytes in base64. */
  content: string;
}

/** Only what comes back from a JSON text byte for byte is text: a file in another encoding would be ruined. */
export function contentOf(path: string, bytes: Uint8Array): FileContent {
  const startsWithMark = bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf;
  if (isTextFile(path) && !startsWithMark) {
    try {
      return { isText: true, content: new TextDecoder('utf-8', { fatal: true }).decode(bytes) };
    } catch {
      // Another encoding.
    }
  }
  return { isText: false, content: bytes.toBase64() };
}

/** The digest by which a sync knows a file again: of its text, or of its base64 text. 32 hexadecimal digits. */
export async function md5Browser(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return new Uint8Array(digest, 0, 16).toHex();
}
