// Which files can be attached to a message, and how large they may be. Windows and whoever takes the files agree on it here.
import { extensionOf } from '../files/file-kind.ts';

const MIB = 2 ** 20;
export const CHAT_ATTACH_MAX_FILES = 6;
export const CHAT_ATTACH_IMAGE_MAX_BYTES = 4 * MIB;
/** In one request; larger files come in pieces. */
export const CHAT_ATTACH_INLINE_MAX_BYTES = 4 * MIB;
export const CHAT_ATTACH_MAX_BYTES = 50 * MIB;
export const CHUNK_SIZE = MIB;

const KINDS: Record<string, string> = {
  image: 'png jpg jpeg gif webp',
  pdf: 'pdf',
  document: 'doc docx odt rtf',
  presentation: 'ppt pptx odp',
  sheet: 'xls xlsx ods csv tsv',
  text: 'txt md markdown html htm log json xml yaml yml ini toml srt vtt tex',
  code: 'js mjs ts tsx jsx css scss py rb go rs java kt c h cpp cs php swift sql sh r lua',
};
const KIND_OF = new Map(
  Object.entries(KINDS).flatMap(([kind, endings]) =>
    endings.split(' ').map((ending) => [ending, kind] as const),
  ),
);

/** What a file picker offers. */
export const CHAT_ATTACH_ACCEPT = [...KIND_OF.keys()].map((ending) => `.${ending}`).join(',');

/** Nothing for a file that can't be attached. */
export function attachKind(name: string): string | undefined {
  return KIND_OF.get(extensionOf(name).toLowerCase());
}

/** Whether a file is read as the text that it is. */
export function holdsText(name: string): boolean {
  const kind = attachKind(name);
  return kind === 'text' || kind === 'code' || /\.(?:csv|tsv)$/i.test(name);
}
