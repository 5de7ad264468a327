// Which reader a file needs, and whether a picture or a document still waits for one: what isn't read yet can't be said
// not to hold something.

import { extensionOf, specForName } from '#shared/files/file-kind.ts';

export type Extractor =
  'pdf' | 'docx' | 'sheet' | 'pptx' | 'edit' | 'bwf' | 'mail' | 'text' | 'archive' | 'model';

/** What is known of a file, as far as these questions go. */
export interface ReadFile {
  name: string;
  /** "image", "video" and others. */
  kind?: string;
  /** Its text was looked for. */
  inspected?: boolean;
  /** A document whose pages are pictures. */
  scan?: boolean;
  text?: string;
  /** A video whose pictures are still to be looked at. */
  clipOwed?: boolean;
  /** How many pictures an archive holds. */
  pics?: number;
  /** Its picture seems to hold words. */
  lookWords?: boolean;
  /** The reading that looked at its picture last; absent for one that was never looked at. */
  lookRev?: number | string;
  img?: PictureReading;
}

export interface PictureReading {
  err?: string;
  ocr?: { text?: string };
  screenshot?: boolean;
  labels?: readonly string[];
  /** The thoroughness of the reading; "B" reads words, too. */
  pass?: string;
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

/** Errors that another try may not have. */
export const RETRY_PERCEIVE = list('timeout busy offline aborted no-model out-of-memory');
/** Errors that no other try will mend. */
const HOLDS = list('corrupt encrypted unsupported gone');
/** What pictures of papers and signs are labelled as. */
const WORDED_LABELS = list(
  'text document paper letter receipt invoice form book page newspaper menu sign poster whiteboard handwriting label ticket screen website map chart diagram slide',
);

export function pictureUnread(file: ReadFile): boolean {
  const { img } = file;
  if (unflagHolds(file)) return false;
  if (file.kind === 'video') return file.clipOwed === true;
  const isScan = file.scan === true && !file.text;
  if (file.kind !== 'image' && !isScan) return false;
  if (img?.err === 'too-small') return false;
  if (img?.err && RETRY_PERCEIVE.has(img.err)) return true;
  const isWorded =
    !img?.err &&
    img !== undefined &&
    (Boolean(img.ocr?.text) ||
      img.screenshot === true ||
      labelsSayWords(img.labels) ||
      file.lookWords === true);
  if (isWorded && img.pass !== 'B') return true;
  if (isScan) return !img || Boolean(img.err) || img.pass !== 'B';
  if (!img && file.lookWords) return true;
  return file.lookRev === undefined;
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

/** The picture was given up on, so it no longer waits. */
export function unflagHolds({ img }: ReadFile): boolean {
  return img?.err !== undefined && HOLDS.has(img.err);
}

export function labelsSayWords(labels: readonly string[] | undefined): boolean {
  return (labels ?? []).some((label) => WORDED_LABELS.has(label.toLowerCase()));
}
