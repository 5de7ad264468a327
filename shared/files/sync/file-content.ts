// What a file holds, in the form in which it travels to the service: text as text, anything else as bytes.
import { isTextFile } from '../folder-sync.ts';

export type FileContent = string | Uint8Array<ArrayBuffer>;

/** Only what comes back from a JSON text byte for byte is text: a file in another encoding would be ruined. */
export function contentOf(path: string, bytes: Uint8Array<ArrayBuffer>): FileContent {
  const startsWithMark = bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf;
  if (!isTextFile(path) || startsWithMark) return bytes;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return bytes;
  }
}
