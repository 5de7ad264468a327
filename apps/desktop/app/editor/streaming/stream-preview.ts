// Turns the reply of an AI that is writing a page into the page to show now. Every function reads the whole reply as
// received so far and never fails: what can't be read yet gives an empty preview.
import { encodeMediaPath, fileSrcUrl } from '#shared/files/media-address.ts';
import { extractGeneratedHtml } from '#shared/page/generated-html.ts';
import { stripTestPlanBlock } from '#shared/page/hygiene/reply-leftovers.ts';
import { type BlockParts, blockStreamParts, headMarkup, withoutUnfinishedMarker } from './reply-sections.ts';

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
function fromFirst(start: RegExp, text: string): string {
  const at = text.search(start);
  return at === -1 ? '' : text.slice(at);
}
