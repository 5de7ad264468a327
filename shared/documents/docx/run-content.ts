// What stands in a run of a Word file beside its formats: words, breaks, signs, pictures, notes and answers.
import type { Element } from 'domhandler';
import { escapeHtml, escapeWords } from '../../text/escape-html.ts';
import { withCommonSigns } from '../symbol-fonts.ts';
import { attr, childrenOf, first, isOn, nameOf, textOf, within } from './archive.ts';
import type { InlineContext } from './paragraphs.ts';
import { renderDrawing } from './pictures.ts';
import { isStationery, wordArtIn } from './watermark.ts';
import { allowedAddress } from './word-fields.ts';

/** Where a page ends by a command of the writer's. */
export const PAGE_BREAK = '\f';
/** The same for a column. */
export const COLUMN_BREAK = '\v';

const BREAKS: Record<string, string> = { page: PAGE_BREAK, column: COLUMN_BREAK };

export function contentOf(el: Element, context: InlineContext): string {
  const name = nameOf(el);
  if (name === 't')
    return escapeWords(withCommonSigns(textOf(el), context.face ?? '')).replace(/ {2,}/g, (spaces) =>
      ' \u00a0'.repeat(spaces.length).slice(0, spaces.length),
    );
  if (name === 'tab' || name === 'ptab') return '\u2003';
  if (name === 'br') return BREAKS[attr(el, 'type') ?? ''] ?? '<br>';
  if (name === 'cr') return '<br>';
  if (name === 'noBreakHyphen') return '\u2011';
  if (name === 'softHyphen') return '\u00ad';
  if (name === 'drawing' || name === 'pict' || name === 'object') return drawnHtml(el, context);
  if (name === 'footnoteReference') return context.noteMark(el, 'footnote');
  if (name === 'endnoteReference') return context.noteMark(el, 'endnote');
  if (name === 'sym') return symbol(el);
  if (name === 'fldChar') return answerIn(first(el, 'ffData'));
  if (name === 'ruby') {
    const part = (which: string) =>
      childrenOf(first(el, which), 'r')
        .flatMap((run) => childrenOf(run))
        .map((child) => contentOf(child, context))
        .join('');
    return `<ruby>${part('rubyBase')}<rt>${part('rt')}</rt></ruby>`;
  }
  if (name === 'AlternateContent') {
    const shown = (version: string) =>
      childrenOf(first(el, version))
        .map((child) => contentOf(child, context))
        .join('');
    const hasBox = !within(el, 'txbxContent', ['Fallback']).next().done;
    // What was drawn with a pen is there a second time as a picture. The words of a box are written by themselves.
    return shown('Choice') || (hasBox ? '' : shown('Fallback'));
  }
  return '';
}

/** Its pictures, and where they lead; or words that were drawn by a program without text boxes for them. */
function drawnHtml(drawing: Element, context: InlineContext): string {
  // Before the text, it would push that off the page.
  if (context.hasPageNumbers && isStationery(drawing)) return '';
  const pictures = renderDrawing(drawing, context.pictureAt, { canFloat: !context.hasPageNumbers });
  if (!pictures) return escapeWords(wordArtIn(drawing));
  const [link] = within(drawing, 'hlinkClick', ['txbxContent']);
  const target = context.isLink ? undefined : context.links.get(attr(link, 'id') ?? '')?.target;
  const address = target && !target.startsWith('#') && allowedAddress(target);
  return address ? `<a href="${escapeHtml(address)}">${pictures}</a>` : pictures;
}

/** What somebody has ticked or chosen in an older form. What they have written there stands in the text. */
function answerIn(field: Element | undefined): string {
  const [box, list] = [first(field, 'checkBox'), first(field, 'ddList')];
  if (box) return isOn(first(box, 'checked') ?? first(box, 'default')) ? '☒' : '☐';
  const chosen = Number(attr(first(list, 'result') ?? first(list, 'default'), 'val')) || 0;
  return escapeWords(attr(childrenOf(list, 'listEntry')[chosen], 'val') ?? '');
}

/** Forms and lists have boxes to tick; in other places they are ornaments. */
const BOXES: Record<number, string> = { 111: '☐', 168: '☐', 251: '✗', 252: '✓' };

function symbol(el: Element): string {
  const code = Number.parseInt(attr(el, 'char') ?? '', 16);
  const font = attr(el, 'font') ?? '';
  if (!(code > 0x20 && (code < 0xd800 || code >= 0xe000) && code <= 0xffff)) return '';
  const box = /^wingdings$/i.test(font) ? BOXES[code & 0xff] : undefined;
  return box ?? escapeWords(withCommonSigns(String.fromCodePoint(code), font, ''));
}
