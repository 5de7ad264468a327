// What kind of file a name names, and how the viewer shows it.

import { isHtmlName } from './drive-path.ts';

export type FileKind =
  | 'page'
  | 'doc'
  | 'sheet'
  | 'sheet-data'
  | 'slides'
  | 'image'
  | 'video'
  | 'archive'
  | 'pdf'
  | 'audio'
  | 'text'
  | 'file';

export interface ViewerSpec {
  kind: FileKind;
  /** Which body draws the file; absent for a file that none can draw. */
  renderer?: 'pdf' | 'image' | 'video' | 'audio' | 'text' | 'table' | 'sheet' | 'doc' | 'slides' | 'editor';
  /** "none": the file has no preview at all. */
  source: 'bytes' | 'none';
}

const BY_EXTENSION = new Map<string, ViewerSpec>();

const FAMILIES: [ViewerSpec['kind'], ViewerSpec['renderer'], string][] = [
  ['page', 'editor', 'html htm'],
  ['doc', 'doc', 'docx'],
  ['sheet', 'sheet', 'xlsx xls xlsm ods'],
  ['sheet-data', 'table', 'csv tsv'],
  ['slides', 'slides', 'pptx'],
  ['image', 'image', 'png jpg jpeg gif webp avif svg bmp ico'],
  ['video', 'video', 'mp4 webm mov m4v ogv'],
  ['audio', 'audio', 'mp3 wav ogg oga m4a aac flac opus weba'],
  ['pdf', 'pdf', 'pdf'],
  ['archive', undefined, 'zip gz tgz tar 7z rar'],
  [
    'text',
    'text',
    'txt md markdown json jsonl xml yaml yml toml ini log css js mjs ts tsx jsx py rb go rs java c h cpp sh sql',
  ],
];
for (const [kind, renderer, extensions] of FAMILIES) {
  for (const extension of extensions.split(' ')) {
    BY_EXTENSION.set(extension, { kind, renderer, source: renderer ? 'bytes' : 'none' });
  }
}

const UNKNOWN: ViewerSpec = { kind: 'file', source: 'none' };

export function specForName(name: string): ViewerSpec {
  return BY_EXTENSION.get(extensionOf(name)) ?? UNKNOWN;
}

/** The drive's own sorting: pictures are "image", spreadsheets and delimited files "data", all else the viewer's kind. */
export function kindOf(item: { name: string; type?: string }): string {
  if (item.type === 'folder') return 'folder';
  const { kind } = specForName(item.name);
  return kind === 'sheet' || kind === 'sheet-data' ? 'data' : kind;
}

/** What a file is in a word that people and models use; "other" for all that needs a program of its own. */
export function fileKind(name: string): string {
  return WORD_OF.get(/\.([^./]*)$/.exec(name)?.[1]?.toLowerCase() ?? '') ?? 'other';
}

const WORDS: Record<string, string> = {
  page: 'html htm',
  document: 'doc docx odt rtf',
  spreadsheet: 'xls xlsx ods numbers',
  presentation: 'ppt pptx odp key',
  picture: 'png jpg jpeg gif webp svg avif heic',
  video: 'mp4 mov webm m4v',
  audio: 'mp3 wav m4a ogg aac',
  PDF: 'pdf',
  text: 'txt md markdown csv tsv json xml yml yaml css js ts py sql',
};
const WORD_OF = new Map(
  Object.entries(WORDS).flatMap(([word, endings]) =>
    endings.split(' ').map((ending) => [ending, word] as const),
  ),
);

export function isPage(name: string): boolean {
  return isHtmlName(name);
}

/** In lower case, without the dot; empty for a name that has none. */
export function extensionOf(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot + 1).toLowerCase() : '';
}
