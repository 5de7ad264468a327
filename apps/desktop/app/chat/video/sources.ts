// What a film is made of: pages and pictures of the workspace, and files from elsewhere, which are brought as pages.
import type { ChatAttachment } from '#shared/chat/chat-thread.ts';
import { isSystemPath, leafOf } from '#shared/files/drive-path.ts';
import { UPLOAD_PREFIX } from '#shared/motion/video/storyboard.ts';
import { readBytes, textOf } from '../../drive/viewer/read-file.ts';
import { upload } from '../client/upload.ts';

export interface VideoSourceItem {
  /** What it goes by in the list: a drive path, or that of an upload. */
  key: string;
  /** Empty until it can be shown. */
  path: string;
  name: string;
  kind: string;
  status: 'reading' | 'ready' | 'failed';
}

export type BringFile = (workspaceId: string, file: File, name: string) => Promise<Pick<ChatAttachment, 'id'>>;

export const VIDEO_FILE = /\.(?:html?|png|jpe?g|webp|gif)$/i;
export const VIDEO_DECK_FILE = /\.(?:pptx|pdf)$/i;
export const VIDEO_DOC_FILE = /\.(?:docx|txt|md|markdown)$/i;
const VIDEO_SHEET_FILE = /\.(?:xlsx|xls|ods|csv|tsv)$/i;
/** What a file picker offers. */
export const VIDEO_ACCEPT =
  '.pptx,.pdf,.docx,.txt,.md,.markdown,.xlsx,.xls,.ods,.csv,.tsv,.html,.htm,.png,.jpg,.jpeg,.webp,.gif';

const MOST_BYTES = 200 * 2 ** 20;

/** A film can be made of it, as it is or as a page. */
export function canBeShown(name: string): boolean {
  return [VIDEO_FILE, VIDEO_DECK_FILE, VIDEO_DOC_FILE, VIDEO_SHEET_FILE].some((names) => names.test(name));
}

/** It comes from elsewhere, or lies in a conversation. */
export function isUpload({ path }: Pick<VideoSourceItem, 'path'>): boolean {
  return !path || path.startsWith(UPLOAD_PREFIX) || isSystemPath(path);
}

/** A page or a picture of the workspace is shown where it lies. */
export function workspaceSource(path: string, kind = kindOf(path)): VideoSourceItem {
  return { key: path, path, name: leafOf(path) || path, kind, status: 'ready' };
}

/** Fails when the file can't be read, or not be uploaded. */
export async function readFile(
  workspaceId: string,
  picked: File,
  bring: BringFile = upload,
): Promise<VideoSourceItem> {
  const file = await videoUploadFile(picked);
  const { id } = await bring(workspaceId, file, file.name);
  const path = UPLOAD_PREFIX + id;
  const kind = VIDEO_DECK_FILE.test(picked.name)
    ? 'deck'
    : VIDEO_DOC_FILE.test(picked.name)
      ? 'document'
      : kindOf(file.name);
  return { key: path, path, name: picked.name, kind, status: 'ready' };
}

/** The same for a file of the workspace that can't be shown as it is, or that lies in a conversation. */
export async function readAttached(
  workspaceId: string,
  path: string,
  bring?: BringFile,
): Promise<VideoSourceItem> {
  const { bytes, isCut } = await readBytes(path, { most: MOST_BYTES });
  if (isCut) throw new Error('the file is too large');
  const item = await readFile(workspaceId, new File([bytes], leafOf(path) || path), bring);
  return { ...item, key: path };
}

/** Presentations, documents and spreadsheets become pages; whatever else is uploaded as it is. */
export async function videoUploadFile(file: File): Promise<File> {
  const [, stem = file.name, ending = ''] = /^(.*)\.([^.]*)$/s.exec(file.name) ?? [];
  const convert = CONVERTERS[ending.toLowerCase()];
  if (!convert) return file;
  const title = stem || 'Slides';
  return new File([await convert(file, title)], `${title}.html`, { type: 'text/html' });
}

type Convert = (file: File, title: string) => Promise<string>;

const asText: Convert = async (file, title) => {
  const { textToDocHtml } = await import('../to-pages/text-page.ts');
  return textToDocHtml(textOf({ bytes: new Uint8Array(await file.arrayBuffer()), isCut: false }), title);
};
const asSheet: Convert = async (file, title) =>
  (await import('../to-pages/sheet-page.ts')).sheetToPageHtml(file, title);
const CONVERTERS: Readonly<Record<string, Convert>> = {
  pptx: async (file, title) => (await import('../to-pages/deck-page.ts')).pptxToDeckHtml(file, title),
  pdf: async (file, title) => (await import('../to-pages/pdf-page.ts')).pdfToDeckHtml(file, title),
  docx: async (file, title) => (await import('../to-pages/docx-page.ts')).docxToDocHtml(file, title),
  txt: asText,
  md: asText,
  markdown: asText,
  xlsx: asSheet,
  xls: asSheet,
  ods: asSheet,
  csv: asSheet,
  tsv: asSheet,
};

function kindOf(name: string): string {
  return /\.html?$/i.test(name) ? 'page' : 'image';
}
