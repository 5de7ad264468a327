// Turns the reply of an AI that is writing a page into the page to show now. Every function reads the whole reply as
// received so far and never fails: what can't be read yet gives an empty preview.
import { encodeMediaPath, fileSrcUrl } from '#shared/files/media-address.ts';
import { extractGeneratedHtml } from '#shared/page/generated-html.ts';
import { stripTestPlanBlock, stripUnterminatedTrailingScript } from '#shared/page/hygiene/reply-leftovers.ts';
import { firstPageFile, parseFileBundle } from './file-bundle.ts';
import { type BlockParts, blockStreamParts, headMarkup, withoutUnfinishedMarker } from './reply-sections.ts';

export interface StreamPreview {
  /** The page to show now; empty while there is nothing to see. */
  previewSrcdoc: string;
  completedFiles: string[];
  currentFileName: string | null;
}

/** Where a page shell takes the body that is being written. */
export const BODY_SLOT = '<!--lx-body-slot-->';

/** `kind` is "folder" for a reply that writes several files. */
export function derivePreview(reply: string, kind: string): StreamPreview {
  const bundle = kind === 'folder' ? parseFileBundle(reply) : null;
  return {
    previewSrcdoc: stripStreamMarkers(extractPartialHtml(bundle ? bundle.current.content : reply)),
    completedFiles: bundle?.completed ?? [],
    currentFileName: bundle?.current.name ?? null,
  };
}

/** The page in a partial reply or in one partial file. */
export function extractPartialHtml(text: string): string {
  const parts = blockStreamParts(text);
  if (parts) return extractBlockStreamPreview(parts);
  const plain = text.replace(/^\s*```[a-z0-9]*[ \t]*\r?\n/i, '').replace(/```[a-z0-9]*\s*$/i, '');
  return fromFirst(PAGE_START, extractGeneratedHtml(plain).html || plain);
}

/** Without a root element of its own, so that the page on screen keeps the attributes of its root. */
export function extractBlockStreamPreview(parts: BlockParts): string {
  const body = stripStreamMarkers(parts.body);
  if (!body.trim()) return '';
  if (/^\s*<(?:!doctype|html)[\s>]/i.test(body)) return insertIntoHead(body, headMarkup(parts));
  return `<!doctype html><head>${headMarkup(parts)}</head>${/^\s*<body[\s>]/i.test(body) ? '' : '<body>'}${body}`;
}

/** The page in a raw reply that may write several files, fit to be opened on its own. */
export function extractStreamPreview(reply: string): string {
  if (!reply) return '';
  const text = firstPageFile(reply).replace(/```[a-z]*(?:\r?\n)?/gi, '');
  const page = fromFirst(RAW_PAGE_START, extractGeneratedHtml(text).html || text);
  return stripUnterminatedTrailingScript(page).html;
}

/** The page shell with what has been written. Null when the shell or the reply doesn't fit, empty without a body. */
export function composeStreamPreview(shell: string | null | undefined, reply: string): string | null {
  const parts = shell?.includes(BODY_SLOT) ? blockStreamParts(reply) : null;
  if (!shell || !parts) return null;
  const body = stripStreamMarkers(parts.body);
  if (!body.trim()) return '';
  return insertIntoHead(shell, headMarkup(parts)).replace(BODY_SLOT, () => body);
}

/** The address of the folder that the file lies in, against which the page's own addresses are read. */
export function previewBaseHref(filePath: string | null | undefined, origin: string): string | null {
  if (!filePath) return null;
  const path = filePath.replace(/^\/+/, '');
  const folder = path.slice(0, Math.max(0, path.lastIndexOf('/')));
  return origin + fileSrcUrl('') + (folder && `${encodeMediaPath(folder)}/`);
}

/** Takes out the lines by which a reply marks its parts, also one that is still being written. */
export function stripStreamMarkers(html: string): string {
  if (!html.includes('=')) return html;
  return withoutUnfinishedMarker(stripTestPlanBlock(html).replace(MARKER_LINE, ''));
}

const MARKER_LINE =
  /^[ \t]*={3,}[ \t]*(?:FILE:[^\n=]*|END[ \t\w]*|(?:(?:SHARED|PAGE)[ \t]+)?(?:HEAD|CSS|BODY|HTML)[ \t]*)={3,}[ \t]*$/gm;

function insertIntoHead(page: string, markup: string): string {
  const at = Math.max(0, page.search(/<\/head>/i));
  return page.slice(0, at) + markup + page.slice(at);
}

const PAGE_START =
  /<(?:!doctype|html|head|body|style|section|main|article|header|footer|nav|aside|div|h[1-6]|p|ul|ol|table|form|svg|canvas|figure|picture|img|button)(?=[\s>/])/i;
const RAW_PAGE_START = /<(?:!doctype|html|head|body|div|section|main|header|h1|style)/i;

function fromFirst(start: RegExp, text: string): string {
  const at = text.search(start);
  return at === -1 ? '' : text.slice(at);
}
