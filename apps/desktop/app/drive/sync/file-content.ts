// By what a sync knows a content again.
import type { FileContent } from '#shared/files/sync/file-content.ts';

/** Of a text, or of the base64 text of bytes. */
export function digestOf(content: FileContent): Promise<string> {
  return md5Browser(typeof content === 'string' ? content : content.toBase64());
}

/** 32 hexadecimal digits. */
export async function md5Browser(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return new Uint8Array(digest, 0, 16).toHex();
}
