// The bytes of a sample file: what opens is what its row says, and any other program opens it, too.
import { extensionOf } from '#shared/files/file-kind.ts';
import { assets } from '../samples/assets.ts';
import { mockDeckPdf } from '../samples/deck-pdf.ts';
import { mockMime } from '../samples/mock-mime.ts';
import type { LibraryFile } from '../world/world.ts';
import { paperPdf } from './files/pdf/paper-pdf.ts';
import { tableFile } from './files/table-file.ts';
import { wordFile } from './files/word-file.ts';
import { blocksOf } from './paper-blocks.ts';
import { sourceText } from './sample-library.ts';

const TYPES: Readonly<Record<string, string>> = {
  txt: 'text/plain',
  md: 'text/markdown',
  csv: 'text/csv',
  m4a: 'audio/mp4',
};
const VOICE_MEMO = 'snd-desk-voice-en.m4a';
/** The one file that is slides. */
const DECK = 'board-deck';
const DECK_TITLE = ['What we did', 'and what we do next'] as const;
const JPEG = 'image/jpeg';

export interface FileBody {
  file: Blob;
  name: string;
  type: string;
}

/** `now` is what the file was made for. Fails when its picture can't be had. */
export async function libraryBlob(file: LibraryFile, now: number): Promise<FileBody> {
  const { name } = file;
  const extension = extensionOf(name);
  if (file.picture) return { file: await photo(file.picture), name, type: JPEG };
  const type = TYPES[extension] ?? mockMime(name);
  const body = extension === 'm4a' ? await asset(VOICE_MEMO) : documentBytes(file, now);
  return { file: new Blob([body], { type }), name, type };
}

/** Of whatever isn't a picture or a sound. */
export function documentBytes({ ref, name, text }: LibraryFile, now: number): Uint8Array<ArrayBuffer> {
  const source = sourceText(ref, now) ?? text;
  switch (extensionOf(name)) {
    case 'pdf':
      return ref === DECK ? mockDeckPdf(...DECK_TITLE) : paperPdf(blocksOf(source));
    case 'docx':
      return wordFile(blocksOf(source));
    case 'xlsx':
      return tableFile(blocksOf(source), name.replace(/\.xlsx$/, ''));
    default:
      return new TextEncoder().encode(text);
  }
}

async function asset(key: string): Promise<Blob> {
  const address = assets[key];
  const answer = address ? await fetch(address) : null;
  if (!answer?.ok)
    throw new Error(`the sample file ${key} can't be loaded (${answer?.status ?? 'no address'})`);
  return answer.blob();
}

/** The sample pictures are WebP; a camera's are not. */
async function photo(key: string): Promise<Blob> {
  const picture = await createImageBitmap(await asset(key));
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  picture.close();
  return canvas.convertToBlob({ type: JPEG, quality: 0.9 });
}
