// The text of a file that is looked at: of a very long one, its beginning.

import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { textOf } from '../../../drive/viewer/read-file.ts';
import { readDocx } from '../previews/docx-text.ts';
import { bytesOf } from '../previews/draw-preview.ts';

export interface PeekedText {
  text: string;
  isCut: boolean;
}

const MOST_CHARS = 1_000_000;

/** Fails for what can't be read. */
export async function readText(file: ReceivedFile, kind: 'doc' | 'text'): Promise<PeekedText> {
  const bytes = await bytesOf(file);
  if (kind === 'doc') {
    const document = readDocx(bytes, { maxChars: MOST_CHARS });
    if (!document) throw new Error('no text in the document');
    return document;
  }
  const isCut = bytes.length > MOST_CHARS;
  const text = textOf({ bytes: bytes.subarray(0, MOST_CHARS), isCut });
  return { text: cutWhole(text, MOST_CHARS).replace(/\r\n?/g, '\n'), isCut };
}
