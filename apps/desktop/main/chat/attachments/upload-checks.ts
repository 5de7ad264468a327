// Makes sure of what somebody attaches: its name, that a picture is one, and the text that a model can read of it.
import { attachKind, holdsText } from '#shared/chat/attachment-rules.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { decodedText } from '../../files/text-encoding.ts';
import { safeFileName } from '../safe-file-name.ts';
import { htmlToNotation } from '../tools/page-notation.ts';

const MOST_NAME = 120;
const ATTACH_TEXT_MAX_BYTES = 2 * 2 ** 20;
const LOOKED_AT = 8192;

export const safeUploadName = (name: unknown): string => safeFileName(name, MOST_NAME);

export function looksLikeImage(bytes: Buffer, mimeType: string): boolean {
  const begins = (hex: string) => bytes.subarray(0, hex.length / 2).toString('hex') === hex;
  const text = (from: number, to: number) => bytes.toString('latin1', from, to);
  if (mimeType === 'image/png') return begins('89504e47');
  if (mimeType === 'image/jpeg') return begins('ffd8ff');
  if (mimeType === 'image/gif') return text(0, 4) === 'GIF8';
  return mimeType === 'image/webp' && text(0, 4) === 'RIFF' && text(8, 12) === 'WEBP';
}

/** Nothing for what holds no text. */
export function attachmentText(name: string, bytes: Buffer): string | undefined {
  if (!attachKind(name) || !holdsText(name) || bytes.length > ATTACH_TEXT_MAX_BYTES) return undefined;
  if (bytes.subarray(0, LOOKED_AT).includes(0)) return undefined;
  const text = decodedText(bytes);
  return isHtmlName(name) ? htmlToNotation(text) : text;
}
