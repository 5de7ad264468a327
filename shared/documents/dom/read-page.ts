// Reads a page as outline text: a line for each heading, paragraph, entry and object, in the order in which they are
// read. Each tab of a document and each slide of a deck is a part of its own.
import { oneLine } from '../../text/one-line.ts';
import { outlineTabLine } from '../intelligence/outline-text.ts';
import { heldLine, heldText, PENDING } from './held-text.ts';

export interface OutlinePart {
  lines: string[];
  /** Of the lines with their breaks. */
  len: number;
  /** It was shortened already. */
  cut: boolean;
  /** It is one of several tabs of a document. */
  tab: boolean;
}

/** No part is read much further than `most` characters. */
export function readPageParts(page: Document, most = Number.POSITIVE_INFINITY): OutlinePart[] {
  const slides = [...page.querySelectorAll('[data-lumivex-slide]')];
  const tabs = [...page.querySelectorAll('[data-lx-doc-tab]')];
  const part = (root: Element | null, opening?: string): OutlinePart => {
    const lines = opening ? [opening] : [];
    const left = root ? readInto(lines, root, most) : most;
    return {
      lines,
      len: lines.reduce((sum, line) => sum + line.length + 1, 0),
      cut: left <= 0,
      tab: opening !== undefined && slides.length === 0,
    };
  };
  if (slides.length) return slides.map((slide, at) => part(slide, `--- slide ${at + 1}`));
  if (tabs.length < 2) return [part(page.body)];
  return tabs.map((tab, at) =>
    part(tab, outlineTabLine(at + 1, oneLine(tab.getAttribute('data-lx-doc-tab-title') ?? ''))),
  );
}

/** The whole page. */
export function readPage(page: Document): string {
  return readPageParts(page)
    .flatMap(({ lines }) => lines)
    .join('\n');
}

const IN_LINE = new Set(
  'A ABBR B BDI BDO CITE CODE DATA DEL DFN EM FONT I INS KBD LABEL MARK Q RP RT RUBY S SAMP SMALL SPAN STRONG SUB SUP TIME U VAR WBR'.split(
    ' ',
  ),
);
const UNREAD = new Set(['SCRIPT', 'STYLE', 'TEMPLATE', 'NOSCRIPT', 'HEAD', 'LINK', 'META']);

/** Adds the lines of an element. Answers how many of the characters are left; once there are none, it stops. */
function readInto(lines: string[], root: Element, most: number): number {
  let left = most;
  let words = '';
  const add = (line: string) => {
    lines.push(line);
    left -= line.length + 1;
  };
  const endLine = () => {
    const line = oneLine(words);
    words = '';
    if (line) add(line);
  };
  for (const node of root.childNodes) {
    if (left <= 0) return left;
    if (node.nodeType === 3) words += (node as Text).data;
    if (node.nodeType !== 1) continue;
    const el = node as Element;
    const tag = el.tagName.toUpperCase();
    if (UNREAD.has(tag) || (tag === 'INS' && el.matches(PENDING))) continue;
    if (tag === 'BR') words += ' ';
    else if (IN_LINE.has(tag) && !el.querySelector(OBJECTS)) words += heldText(el, ' ');
    else {
      endLine();
      const line = lineOf(el, tag);
      if (line !== null) {
        if (line) add(line);
      } else if (tag === 'LI') {
        const entry: string[] = [];
        left = readInto(entry, el, left);
        entry.forEach((text, at) => void lines.push(at === 0 && !text.startsWith('[') ? `- ${text}` : text));
      } else {
        if (tag === 'TABLE') add('[table]');
        left = readInto(lines, el, left);
      }
    }
  }
  endLine();
  return left;
}

/** Null for an element that is read by its children. */
function lineOf(el: Element, tag: string): string | null {
  const named = (kind: string, name: string | null | undefined) => {
    const text = oneLine(name ?? '').slice(0, 120);
    return text ? `[${kind}: ${text}]` : `[${kind}]`;
  };
  const level = /^H([1-6])$/.exec(tag)?.[1];
  if (level) return `${'#'.repeat(Number(level))} ${heldLine(el)}`.trim();
  if (tag === 'TR') {
    return [...el.children].map((cell) => heldLine(cell)).join(' | ');
  }
  if (tag === 'IMG') return named('image', el.getAttribute('alt'));
  if (tag === 'SVG') return named('figure', el.querySelector('title')?.textContent);
  if (tag === 'VIDEO' || tag === 'AUDIO') return named(tag.toLowerCase(), el.getAttribute('title'));
  if (tag === 'BUTTON') return named('button', el.textContent);
  if (tag === 'INPUT' || tag === 'TEXTAREA' || tag === 'SELECT') {
    return el.getAttribute('type') === 'hidden'
      ? ''
      : named('input', el.getAttribute('placeholder') ?? el.getAttribute('name'));
  }
  return tag === 'IFRAME' ? named('figure', el.getAttribute('title')) : null;
}

const OBJECTS = 'img, svg, video, audio, button, input, textarea, select, iframe, table, p, li, h1, h2, h3, h4';
