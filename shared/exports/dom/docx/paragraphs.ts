// Writes an element's words as paragraphs. What can't stand in a line (a table, a list, a large picture) is written
// between them, in the order of the page.
import { CAPTION_ATTR } from '../../../documents/document-markup.ts';
import type { DocxBorder, DocxParagraph, DocxRun } from '../../docx-model.ts';
import { readsRtl } from '../reads-rtl.ts';
import { backdropOf, seenColor } from './colors.ts';
import { isOpenWrapper, mathOf, visible } from './element-tests.ts';
import { emitFormula, formulaRun, isDisplayed } from './formulas.ts';
import { isLineOfBoxes } from './laid-out.ts';
import { emitPicture, isPicture, pictureRun, standsInLine } from './pictures.ts';
import { captionLink, fieldRun, noteRun } from './references.ts';
import { addWords, generatedLook, lineOf, lookOf, saysSomething, trimmedRuns, twips } from './runs.ts';
import type { Walk } from './walk.ts';

/**
 * Lists skip these as well. The overlay attribute also keeps out the frame that a drawing of
 * several shapes adds to the page during the walk.
 */
export const UNREAD =
  'script, style, template, noscript, head, link, meta, title, param, source, track, rp, datalist, ' +
  '[data-veskarune-overlay], [data-lx-doc-header], [data-lx-doc-footer]';

/**
 * Words gather in runs until something comes that can't stand among them. Then they are closed
 * into a paragraph, the other thing is written, and gathering starts anew. So words, a table and
 * more words give three blocks, and each paragraph made here gets the same extra properties.
 */
export function emitParagraph(walk: Walk, element: Element, extra: Partial<DocxParagraph> = {}): void {
  let runs: DocxRun[] = [];

  // Runs that say nothing are dropped without calling paragraphOf, so a waiting list mark or
  // anchor stays in walk.lead for the next block.
  function close(): void {
    const words = trimmedRuns(runs);
    runs = [];
    if (!saysSomething(words)) return;
    walk.out.push(paragraphOf(walk, element, words, extra));
  }

  // The look comes from the text's direct parent, so bold or linked words deep in the element keep
  // theirs.
  function add(node: Node): void {
    if (node.nodeType === Node.TEXT_NODE) {
      const parent = node.parentElement;
      if (parent) addWords(runs, node.nodeValue ?? '', lookOf(parent));
    } else if (node instanceof Element) addElement(node);
  }

  function addInside(within: Element): void {
    for (const side of ['before', 'after'] as const) {
      if (side === 'after') for (const child of within.childNodes) add(child);
      const words = walk.words[side].get(within);
      if (!words) continue;
      const look = generatedLook(within, side);
      const kind = within.getAttribute(CAPTION_ATTR);
      // "Figure 3: Sales" splits into "Figure ", "3" and ": Sales". In the caption of a figure or
      // table the number becomes a field that other text can refer to; elsewhere, or without a
      // digit, the words stay whole.
      const [, word, number, rest] = /^(\D*)(\d+)(.*)$/s.exec(words) ?? [];
      if (number && (kind === 'figure' || kind === 'table')) {
        addWords(runs, word!, look);
        runs.push({ ...look.run, text: number, field: kind, link: captionLink(within) });
        addWords(runs, rest!, look);
      } else addWords(runs, words, look);
    }
  }

  function addElement(child: Element): void {
    if (child.matches(UNREAD)) return;
    if (child.localName === 'br') {
      runs.push({ text: '\n' });
      return;
    }
    // How signs are read stands above them on the page, and behind them in a line.
    if (child.localName === 'rt') {
      const aid = child.textContent?.trim();
      // The look is that of the element around it, not the smaller one of the aid itself.
      if (aid) addWords(runs, `(${aid})`, lookOf(child.parentElement!));
      return;
    }
    // Notes and fields come before the test of visibility and are taken whole, so their own
    // contents are not read a second time.
    const single = noteRun(walk, child) ?? fieldRun(walk, child);
    if (single) {
      runs.push(single);
      return;
    }
    const isSeen = visible(child);
    // A rule can be too thin to count as visible, and an open wrapper has no box, but both must go
    // on. As neither is seen, they are not tried as a formula or picture.
    if (!isSeen && !(child.localName === 'hr' || isOpenWrapper(child))) return;
    // This must come before the element's own words or blocks are written, or a link to it would
    // lead to a later paragraph.
    noteAnchor(walk, child);
    const formula = isSeen ? mathOf(child) : null;
    if (formula && !isDisplayed(child)) runs.push(formulaRun(child, formula));
    else if (formula) {
      // The words so far are closed first, or the formula would stand before them.
      close();
      emitFormula(walk, child, formula);
    } else if (isSeen && isPicture(walk, child)) {
      if (standsInLine(child)) runs.push(pictureRun(walk, child));
      else {
        close();
        emitPicture(walk, child);
      }
    } else if (isInLine(child)) addInside(child);
    else if (isLineOfBoxes(child.parentElement!) && !child.querySelector(BLOCKS)) {
      // The children of a flexible box have no white space between them in the text, so without
      // this their words would run together.
      addWords(runs, ' ', lookOf(element));
      addInside(child);
    } else {
      close();
      walk.visit(child);
    }
  }

  addInside(element);
  // Words behind the last block are still waiting here.
  close();
}

/** The next paragraph is where links to this element lead. */
export function noteAnchor(walk: Walk, element: Element): void {
  const { id } = element;
  const known = walk.lead.anchors ?? [];
  // Ids from elements that write nothing themselves add up until the next block. A new array is
  // made, since copies of walk.lead share the old one.
  if (id && walk.targets.has(id) && !known.includes(id)) walk.lead.anchors = [...known, id];
}

/**
 * This uses up walk.lead and walk.floating, so the result has to be put out, or a list mark,
 * anchor or floating picture is lost.
 */
export function paragraphOf(
  walk: Walk,
  element: Element,
  runs: DocxRun[],
  extra: Partial<DocxParagraph> = {},
): DocxParagraph {
  const style = getComputedStyle(element);
  const words = runs.map(({ text }) => text).join('');
  const isRtl = readsRtl(element, words);
  const align = alignOf(style, isRtl);
  const indent = indentOf(element, style, isRtl);
  const fill = backdropOf(element);
  const { lead, within, floating } = walk;
  walk.lead = {};
  walk.floating = [];
  // Later parts win over earlier ones. The first paragraph of a list item relies on it: its lead
  // holds an undefined indent, which cancels the one in within, while further paragraphs keep
  // that.
  return {
    kind: 'paragraph',
    runs: [...floating, ...runs],
    ...(align && { align }),
    ...(indent && { indent }),
    ...(isRtl && { rtl: true }),
    ...(fill !== walk.ground && { fill }),
    ...borderOf(element, style),
    space: { before: twips(style.marginTop), after: twips(style.marginBottom) },
    ...lineOf(style),
    ...within,
    ...lead,
    ...extra,
  };
}

/** That which its writer has put there, or a design above and below. Cards and the like have frames of their own. */
function borderOf(element: Element, style: CSSStyleDeclaration): Pick<DocxParagraph, 'border'> {
  const written = element.getAttribute('data-lx-border') as DocxBorder['sides'] | null;
  const sides = written ?? endsOf(element, style);
  const side = sides === 'box' || sides === 'ends' ? 'top' : sides;
  // For a box or ends, the top line stands for the others. Without sides the property doesn't
  // exist, and the width is 0.
  const width = Number.parseFloat(style.getPropertyValue(`border-${side}-width`)) || 0;
  if (!sides || width <= 0) return {};
  const color = seenColor(style.getPropertyValue(`border-${side}-color`), element);
  // On the screen it is as wide as whole pixels.
  const [, points] =
    /^([\d.]+)pt$/.exec((element as HTMLElement).style.getPropertyValue(`border-${side}-width`)) ?? [];
  // The size is in eighths of a point. A pixel is three quarters of a point, so 1px gives 6, and a
  // written 1.5pt gives 12.
  return { border: { sides, color, size: Math.round(points ? Number(points) * 8 : width * 6) } };
}

/**
 * A line at the left or right makes it a frame, which gives no border here.
 */
function endsOf(element: Element, style: CSSStyleDeclaration): DocxBorder['sides'] | null {
  const isDrawn = (side: string) => Number.parseFloat(style.getPropertyValue(`border-${side}-width`)) > 0;
  if (!element.matches('p, h1, h2, h3, h4, h5, h6') || isDrawn('left') || isDrawn('right')) return null;
  if (isDrawn('top')) return isDrawn('bottom') ? 'ends' : 'top';
  return isDrawn('bottom') ? 'bottom' : null;
}

const BLOCKS =
  'p, div, ul, ol, dl, table, h1, h2, h3, h4, h5, h6, pre, blockquote, section, article, figure, hr, form, fieldset';

/** A block can hide in an element of a line, and then isn't part of that line. */
function isInLine(element: Element): boolean {
  const { display, float } = getComputedStyle(element);
  if (float !== 'none' || !/^(?:inline|ruby|contents|math$)/.test(display)) return false;
  // An element without a box is in the line only if all its children are, tested by the same rule;
  // an empty one is.
  if (display === 'contents') return ![...element.children].some((child) => !isInLine(child));
  // A span around a visible div is no part of the line, but one around a div shown as inline-block
  // is.
  return ![...element.querySelectorAll(BLOCKS)].some(
    (block) => !getComputedStyle(block).display.startsWith('inline') && visible(block),
  );
}

/**
 * Undefined means the natural side of the reading direction. Text at the right gives "right" when
 * read from the left, but nothing when read from the right.
 */
export function alignOf(style: CSSStyleDeclaration, isRtl = style.direction === 'rtl'): DocxParagraph['align'] {
  const align = style.textAlign.replace('-webkit-', '');
  if (align === 'center' || align === 'justify') return align;
  const isRight =
    align === 'right' || align === (isRtl ? 'start' : 'end') || (isRtl && align === 'match-parent');
  return isRight === isRtl ? undefined : isRight ? 'right' : 'left';
}

/** What a person has set: a box that stands in the middle has margins, too, but no indent. */
function indentOf(element: Element, style: CSSStyleDeclaration, isRtl: boolean): DocxParagraph['indent'] {
  if (!element.matches('p, h1, h2, h3, h4, h5, h6, pre, dd, address, div')) return undefined;
  const written = element.computedStyleMap?.();
  const edge = (side: 'Left' | 'Right') => {
    // The computed style gives an automatic margin in pixels, so only the style map can tell it
    // from a set one. Browsers without that map count the pixels.
    const isAuto = String(written?.get(`margin-${side.toLowerCase()}`)) === 'auto';
    // In a div or anything with a background, margin and padding belong to the box, and neither
    // side is indented.
    const isBox = element.localName === 'div' || style.backgroundColor !== 'rgba(0, 0, 0, 0)';
    return (isAuto || isBox ? 0 : twips(style[`margin${side}`])) + (isBox ? 0 : twips(style[`padding${side}`]));
  };
  // Start and end follow the reading direction, so the right edge comes first in text read from
  // the right.
  const [start, end] = isRtl ? [edge('Right'), edge('Left')] : [edge('Left'), edge('Right')];
  const first = twips(style.textIndent);
  // Sides of zero or less are left out. A first line that stands out to the front becomes a
  // positive hanging value.
  const indent = {
    ...(start > 0 && { start }),
    ...(end > 0 && { end }),
    ...(first > 0 && { firstLine: first }),
    ...(first < 0 && { hanging: -first }),
  };
  return Object.keys(indent).length ? indent : undefined;
}
