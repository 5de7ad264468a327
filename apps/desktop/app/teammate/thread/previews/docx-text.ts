// The words of a Word document, paragraph by paragraph, without a library for such documents.
import { cutWhole } from '#shared/text/cut-whole.ts';
import { type HeadLimits, linesHead, type TextHead } from '../../transfer/previews/text-head.ts';
import { documentXml } from './document-xml.ts';

export interface DocxLimits {
  maxXmlBytes?: number;
  maxChars?: number;
}

export const DOCX_XML_MAX = 4 * 1024 * 1024;

/** Null for what is no Word document. */
export function docxText(bytes: Uint8Array | null | undefined, limits: DocxLimits = {}): string | null {
  return readDocx(bytes, limits)?.text ?? null;
}

/** Also tells whether the document goes on behind the limits. */
export function readDocx(
  bytes: Uint8Array | null | undefined,
  { maxXmlBytes = DOCX_XML_MAX, maxChars = Number.POSITIVE_INFINITY }: DocxLimits = {},
): { text: string; isCut: boolean } | null {
  if (!bytes || bytes.length < 4 || bytes[0] !== 0x50 || bytes[1] !== 0x4b) return null;
  const xml = documentXml(bytes, maxXmlBytes);
  if (!xml) return null;
  const { text, isAll } = paragraphs(new TextDecoder().decode(xml), maxChars);
  const isCut = !isAll || xml.length === maxXmlBytes;
  return { text: withoutLastBreaks(cutWhole(text, maxChars)), isCut };
}

export function docxHead(bytes: Uint8Array, limits: HeadLimits & { maxChars: number }): TextHead | null {
  const document = readDocx(bytes, limits);
  return document && linesHead(document.text, document.isCut, limits);
}

/** Attributes hold no "<": without that, a part of nothing but unclosed tags takes seconds. */
const TOKEN =
  /<w:p(\/>|[\s>/])|(<\/w:p>)|<w:t(?:\s[^<>]*)?>([^<]*)<\/w:t>|(<w:tab\/>)|<w:(?:br|cr)(?:\s[^<>]*)?\/>|<(\/?)mc:Fallback>/g;

function paragraphs(xml: string, maxChars: number): { text: string; isAll: boolean } {
  const closed: string[] = [];
  let length = 0;
  let isAll = true;
  let open: string | null = null;
  const close = (): void => {
    if (open === null) return;
    closed.push(open);
    length += open.length + 1;
    open = null;
  };
  /** What a text box says stands there once more, for programs that don't know such boxes. */
  let repeats = 0;
  for (const [, begins, ends, run, tab, fallback] of xml.matchAll(TOKEN)) {
    if (fallback !== undefined) repeats += fallback ? -1 : 1;
    if (fallback !== undefined || repeats > 0) continue;
    if (begins || ends) close();
    if (begins) open = '';
    if (begins === '/>') close();
    if (!begins && !ends) open = (open ?? '') + (run === undefined ? (tab ? '\t' : '\n') : decodeEntities(run));
    if (length < maxChars) continue;
    isAll = false;
    break;
  }
  close();
  const text = withoutLastBreaks(closed.join('\n'));
  return { text, isAll: isAll && text.length <= maxChars };
}

function withoutLastBreaks(text: string): string {
  let end = text.length;
  while (text[end - 1] === '\n') end--;
  return text.slice(0, end);
}

const ENTITY: ReadonlyMap<string, string> = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
]);

/** A name that nobody knows stays as it is written; a number without a character is left out. */
export function decodeEntities(text: string): string {
  return text.replace(/&(?:#x([\da-f]+)|#(\d+)|([a-z]+));/gi, (written, hex, decimal, name) => {
    if (name) return ENTITY.get(name.toLowerCase()) ?? written;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : '';
  });
}
