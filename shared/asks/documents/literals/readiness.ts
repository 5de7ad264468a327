// Which reader a file needs, and whether a document still waits for one: what isn't read yet can't be said not to hold
// something.

import { extensionOf, specForName } from '#shared/files/file-kind.ts';

export type Extractor =
  'pdf' | 'docx' | 'sheet' | 'pptx' | 'edit' | 'bwf' | 'mail' | 'text' | 'archive' | 'model';

/** What is known of a file, as far as this question goes. */
export interface ReadFile {
  name: string;
  /** "image", "video" and others. */
  kind?: string;
  /** Its text was looked for. */
  inspected?: boolean;
  /** A document whose pages are pictures. */
  scan?: boolean;
  text?: string;
  /** How many pictures an archive holds. */
  pics?: number;
}

const list = (text: string): ReadonlySet<string> => new Set(text.split(' '));

export const EDIT_LIST_EXTS = list('edl fcpxml xmeml otio ale');
export const BWF_EXTS = list('wav bwf');
export const MAIL_EXTS = list('eml emlx msg mbox');
export const CODE_EXT_SET = list(
  'js mjs cjs jsx ts mts cts tsx py ipynb java kt kts c h cc cpp hpp cs go rs rb php swift scala pl lua r sql sh bash zsh ' +
    'ps1 bat css scss sass less vue svelte dart m mm toml yaml yml ini cfg conf gradle tex',
);
export const MODEL_EXTS = list('obj stl gltf glb fbx step stp iges igs 3mf dae ply usd usdz blend skp dwg dxf');

const EXTRACTORS: readonly [Extractor, ReadonlySet<string>][] = [
  ['pdf', list('pdf')],
  ['docx', list('docx')],
  ['sheet', list('xlsx xls xlsm ods csv tsv')],
  ['pptx', list('pptx')],
  ['edit', EDIT_LIST_EXTS],
  ['bwf', BWF_EXTS],
  ['mail', MAIL_EXTS],
  ['text', list('txt md markdown json html htm xml rtf log')],
  ['text', CODE_EXT_SET],
];
const ARCHIVES = list('bz2 xz zst tbz2 txz cab iso lzh jar');

/** The reader for files with this extension, which is in small letters; null where there is none. */
export function extractorFor(extension: string): Extractor | null {
  const found = EXTRACTORS.find(([, extensions]) => extensions.has(extension));
  if (found) return found[0];
  if (extension !== '' && isArchiveName(`a.${extension}`)) return 'archive';
  return MODEL_EXTS.has(extension) ? 'model' : null;
}

/** Kinds that have pictures or sound in place of text. */
export const NOT_A_PAGE_KINDS = list('image video audio font app folder');

export function documentUnread(file: ReadFile): boolean {
  if (typeof file.name !== 'string' || file.inspected) return false;
  const extractor = extractorFor(extensionOf(file.name));
  if (extractor === null) return !NOT_A_PAGE_KINDS.has(file.kind ?? specForName(file.name).kind);
  if (extractor === 'archive') return file.pics !== 0;
  if (extractor === 'model') return false;
  return !(file.scan && !file.text);
}

export function isArchiveName(name: string): boolean {
  return specForName(name).kind === 'archive' || ARCHIVES.has(extensionOf(name));
}
