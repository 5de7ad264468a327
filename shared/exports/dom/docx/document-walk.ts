// Reads a document from a page as it is laid out: what can be seen, in its order, as paragraphs and tables.

import {
  BREAK_ATTR,
  CAPTION_ATTR,
  COLUMNS_ATTR,
  DOC_ATTR,
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_TAB_ATTR,
  FIELD_REF_ATTR,
  FIRST_PAGE_DIFFERENT_ATTR,
  FOOTNOTES_ATTR,
  LINE_NUMBERS_ATTR,
  PAGE_COLOR_ATTR,
  PAGE_NUMBER_FORMAT_ATTR,
  PAGE_NUMBERING_ATTR,
  TOC_ATTR,
  WATERMARK_ATTR,
} from '../../../documents/document-markup.ts';
import type { DocxWalkArgs } from '../../capture-routines.ts';
import type { DocxBlock, DocxSection, DocxWalk } from '../../docx-model.ts';
import { emitArrangement } from './bands.ts';
import { backdropOf } from './colors.ts';
import { inkOf, isOpenWrapper, mathOf, visible } from './element-tests.ts';
import { emitFormula, formulaRun, isDisplayed } from './formulas.ts';
import { generatedWords } from './generated-words.ts';
import { emitList } from './lists.ts';
import { emitParagraph, noteAnchor, paragraphOf, UNREAD } from './paragraphs.ts';
import { emitPicture, isPicture } from './pictures.ts';
import { emitContents, emitOtherNotes } from './references.ts';
import { twips } from './runs.ts';
import { emitTable } from './tables.ts';
import { blocksOf, type Walk } from './walk.ts';

/**
 * Walks the body once and returns its blocks with what the document's root element says about
 * paper and watermark. In a page without such a root those two are left out, and the language
 * comes from the page alone.
 */
export function extractDocxModel(args: DocxWalkArgs): DocxWalk {
  const root = document.querySelector(`[${DOC_ATTR}]`);
  for (const formula of document.querySelectorAll('.katex-display, mjx-container')) inkOf(formula);
  // A text that runs on doesn't show the heads that only make sense on pages.
  for (const head of document.querySelectorAll<HTMLElement>(HEADS))
    head.style.setProperty('display', 'block', 'important');

  // One changing object goes through all the emitters. `out` takes the blocks, `lead` holds what
  // the next block must carry, such as a page break or anchors, and `within` holds what applies to
  // the blocks inside a quote or an indent. The targets are gathered before the walk, as a link
  // may stand below the place it leads to.
  const walk: Walk = {
    args,
    out: [],
    lead: {},
    within: {},
    floating: [],
    widthIn: args.contentWidthIn,
    rasterRefs: [],
    marked: 0,
    ground: backdropOf(groundOf()),
    words: generatedWords(document.body),
    targets: new Set([
      ...Array.from(document.querySelectorAll('a[href^="#"]'), placeOf),
      ...Array.from(
        document.querySelectorAll(`[${FIELD_REF_ATTR}]`),
        (field) => field.getAttribute(FIELD_REF_ATTR)!,
      ),
    ]),
    notes: new Set(),
    notCells: new WeakSet(),
    inTable: false,
    // Other modules go down into children through this function, so they needn't import this one,
    // which imports them.
    visit: (element) => visit(walk, element),
  };
  // The walk has to be finished before the result is put together, because the references are
  // gathered on the way.
  const blocks = blocksOf(walk, () => visit(walk, document.body));
  return {
    title: document.title.trim(),
    lang: document.documentElement.lang || root?.getAttribute('lang') || '',
    ...optional('paperColor', root?.getAttribute(PAGE_COLOR_ATTR)),
    ...optional('watermark', root?.getAttribute(WATERMARK_ATTR)),
    blocks,
    rasterRefs: walk.rasterRefs,
  };
}

const HEADS = `[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`;

/**
 * The order of the tests decides. Rules come before the test of visibility, so a page break counts
 * even where its line isn't shown. An anchor is noted before anything is written, so that it can
 * go to the first block of its element.
 */
function visit(walk: Walk, element: Element): void {
  if (element.matches(UNREAD)) return;
  if (element.localName === 'hr') {
    emitRule(walk, element);
    return;
  }
  const isSeen = visible(element);
  if (!isSeen && !isOpenWrapper(element)) return;
  noteAnchor(walk, element);
  // A wrapper without a box of its own is read for its content alone, whatever element it is.
  if (!isSeen) {
    emitParagraph(walk, element);
    return;
  }
  const formula = mathOf(element);
  if (formula && isDisplayed(element)) emitFormula(walk, element, formula);
  else if (formula) walk.out.push(paragraphOf(walk, element, [formulaRun(element, formula)]));
  else if (isPicture(walk, element)) emitPicture(walk, element);
  else if (element.localName === 'table') {
    if (!emitTableHere(walk, element as HTMLTableElement)) emitParagraph(walk, element);
  } else if (element.hasAttribute(DOC_TAB_ATTR)) emitTab(walk, element);
  else if (element.hasAttribute(COLUMNS_ATTR)) emitColumns(walk, element);
  else if (element.hasAttribute(TOC_ATTR)) emitContents(walk, element);
  else if (element.hasAttribute(FOOTNOTES_ATTR)) emitOtherNotes(walk, element);
  else {
    // `keepDistance` needs the place where this element's blocks begin.
    const first = walk.out.length;
    emitText(walk, element);
    keepDistance(walk, first, element);
  }
}

/** The space around an element is that around the first and the last thing in it, where it is larger. */
function keepDistance({ out }: Walk, first: number, element: Element): void {
  // The larger distance counts, not the sum: a paragraph with 120 twips before it, in an element
  // with a margin of 240, gets 240. Tables at either end are left as they are.
  const { marginTop, marginBottom } = getComputedStyle(element);
  const [above, below] = [out[first], out.at(-1)];
  if (above?.kind === 'paragraph')
    above.space = { after: 0, ...above.space, before: Math.max(above.space?.before ?? 0, twips(marginTop)) };
  // Where the element wrote nothing, the last block belongs to something before it and must not
  // take this margin.
  if (first < out.length && below?.kind === 'paragraph')
    below.space = { before: 0, ...below.space, after: Math.max(below.space?.after ?? 0, twips(marginBottom)) };
}

function emitText(walk: Walk, element: Element): void {
  const level = headingLevel(element);
  const name = element.getAttribute('data-lx-style');
  // Empty lines are tested first, as a heading or a paragraph can be one. A style name then goes
  // before the tag, so an `h1` with the style "title" becomes a title and not a heading.
  if (isEmptyLine(element)) walk.out.push(paragraphOf(walk, element, []));
  else if (name === 'title' || name === 'subtitle') emitParagraph(walk, element, { name });
  else if (level) emitParagraph(walk, element, { heading: level });
  else if (element.localName === 'pre') emitParagraph(walk, element, { code: true });
  else if (element.localName === 'p') emitParagraph(walk, element);
  else if (element.matches(`figcaption, caption, [${CAPTION_ATTR}]`)) {
    // A table's caption holds another element for its words.
    const caption = element.querySelector(`:scope > [${CAPTION_ATTR}]`) ?? element;
    // The inner element isn't visited by itself, so its anchor has to be noted here.
    noteAnchor(walk, caption);
    emitParagraph(walk, caption, { name: 'caption' });
  } else if (element.localName === 'blockquote') {
    const { within } = walk;
    // A copy is set and the old object put back afterwards, so the quote ends with its element
    // while an indent from outside goes on inside it.
    walk.within = { ...within, quote: true };
    emitParagraph(walk, element);
    walk.within = within;
  } else if (element.localName === 'dd') {
    const { within } = walk;
    const start = twips(getComputedStyle(element).marginInlineStart);
    // Indents add up: 600 twips around and 600 of its own make 1200.
    walk.within = { ...within, indent: { start: (within.indent?.start ?? 0) + start } };
    emitParagraph(walk, element);
    walk.within = within;
  } else if (element.matches('ul, ol')) {
    const isPlain = getComputedStyle(element).listStyleType === 'none';
    // A list without markers may be a row of cards. One with markers stays a list even if its
    // items stand side by side.
    if (!isPlain || !emitArrangement(walk, element)) emitList(walk, element);
  } else if (!emitArrangement(walk, element)) emitParagraph(walk, element);
}

/**
 * In a document, whoever leaves a line empty wants the room: for a signature, or so that a sum stands beside its label in the
 * next cell.
 */
function isEmptyLine(element: Element): boolean {
  // `trim` also removes no-break spaces, so a line held open by one of them passes here and is
  // recognised by the test below.
  if (!element.matches('p, div, h1, h2, h3, h4, h5, h6') || element.textContent!.trim() !== '') return false;
  const inside = [...element.querySelectorAll('*')];
  // `<p><b><br></b></p>` directly in a tab is an empty line. `<p></p>` isn't, as it has neither a
  // break nor a no-break space, and neither is a line with an underlined gap, as `u` isn't among
  // the letter marks.
  return (
    // In bold text, the next line is bold before it has words.
    inside.every((one) => one.matches(LETTER_MARKS)) &&
    // Other programs keep such a line by a space.
    (inside.some(({ localName }) => localName === 'br') || element.textContent!.includes('\u00a0')) &&
    element.parentElement!.matches(
      `[${DOC_TAB_ATTR}], [${COLUMNS_ATTR}], ${HEADS}, [${DOC_TAB_ATTR}] :is(td, th, blockquote)`,
    )
  );
}

/** Those that show nothing without words. */
const LETTER_MARKS =
  'br, b, strong, i, em, font, span:not([class], [style*="decoration"], [style*="background"])';

function headingLevel(element: Element): number {
  const written = /^h([1-6])$/.exec(element.localName)?.[1];
  if (written) return Number(written);
  // A missing, zero or unreadable level counts as 2, and a level of 9 becomes 6.
  return element.getAttribute('role') === 'heading'
    ? Math.min(6, Number(element.getAttribute('aria-level')) || 2)
    : 0;
}

function emitRule(walk: Walk, rule: Element): void {
  // Breaks write no block. They are added to the lead, so a break with nothing after it leaves no
  // empty paragraph here.
  const kind = rule.getAttribute(BREAK_ATTR);
  if (kind === 'page') walk.lead = { ...walk.lead, pageBreakBefore: true };
  else if (kind === 'column') walk.lead = { ...walk.lead, columnBreakBefore: true };
  else if (getComputedStyle(rule).display !== 'none') {
    const { lead, within } = walk;
    // The rule is a block itself and takes the lead. Left in place, the same page break would come
    // again with the next block.
    walk.lead = {};
    walk.out.push({ kind: 'paragraph', runs: [], rule: true, ...within, ...lead });
  }
}

function emitTableHere(walk: Walk, table: HTMLTableElement): boolean {
  const { lead } = walk;
  // The lead is taken away so that nothing inside the table uses it up. If no table is written it
  // is put back, and the caller's `emitParagraph` can use it.
  walk.lead = {};
  const at = walk.out.length;
  const isWritten = emitTable(walk, table);
  if (!isWritten) walk.lead = lead;
  else if (Object.keys(lead).length) {
    // A page that begins here, or a link that leads here, needs a paragraph: that of the caption, or one of its own.
    const above = walk.out[at];
    // `Object.assign` would replace the caption's own anchors by those of the lead, so both lists
    // are joined first: "t" from the table and "c" from the caption give t, c.
    const anchors = [...(lead.anchors ?? []), ...((above?.kind === 'paragraph' && above.anchors) || [])];
    if (above?.kind === 'paragraph') Object.assign(above, lead, anchors.length > 0 && { anchors });
    else walk.out.splice(at, 0, { kind: 'paragraph', runs: [], ...lead });
  }
  return isWritten;
}

function emitTab(walk: Walk, tab: Element): void {
  const head = (attribute: string): DocxBlock[] => {
    // Just a direct child counts, so a head that lies deeper in the tab isn't taken for its own.
    const stored = tab.querySelector<HTMLElement>(`:scope > [${attribute}]`);
    const blocks = stored ? blocksOf(walk, () => emitParagraph(walk, stored)) : [];
    // Pictures of what is behind it come without its words. Its own are yet to be taken.
    stored?.style.setProperty('visibility', 'hidden', 'important');
    for (const picture of stored?.querySelectorAll<HTMLElement>(`[${walk.args.refAttr}]`) ?? [])
      picture.style.setProperty('visibility', 'visible', 'important');
    return withoutEnd(blocks);
  };
  const format = tab.getAttribute(PAGE_NUMBER_FORMAT_ATTR);
  // The section stands before the blocks it applies to. Its header and footer are read while this
  // object is built, ahead of the tab's text.
  walk.out.push({
    kind: 'section',
    newPage: true,
    heads: {
      header: head(DOC_HEADER_ATTR),
      footer: head(DOC_FOOTER_ATTR),
      ...(tab.hasAttribute(FIRST_PAGE_DIFFERENT_ATTR) && { footerFromSecondPage: true }),
    },
    pageNumbers: {
      ...(tab.getAttribute(PAGE_NUMBERING_ATTR) === 'restart' && { restart: true }),
      ...(format && { format }),
    },
    ...lineNumbers(tab),
  });
  emitCover(walk, tab);
  // Counting starts after the section and the cover, so removing blank blocks from the end can't
  // reach them.
  const first = walk.out.length;
  emitParagraph(walk, tab);
  // Those at the end could only begin one more sheet.
  while (walk.out.length > first && isBlank(walk.out.at(-1)!)) walk.out.pop();
}

/** Empty lines below a letterhead would only move the text. */
function withoutEnd(blocks: DocxBlock[]): DocxBlock[] {
  // Where every block is blank, the index is -1 and the slice is empty. For Name, blank, Street,
  // blank it is 2, and three blocks stay.
  return blocks.slice(0, blocks.findLastIndex((block) => !isBlank(block)) + 1);
}

function lineNumbers(tab: Element): Pick<DocxSection, 'lineNumbers'> {
  // The setting may be on the tab or on an element around it, and the nearest one counts. Values
  // other than these two give no line numbers.
  const counted = tab.closest(`[${LINE_NUMBERS_ATTR}]`)?.getAttribute(LINE_NUMBERS_ATTR);
  return counted === 'page' || counted === 'continuous' ? { lineNumbers: counted } : {};
}

function isBlank(block: DocxBlock): boolean {
  // A paragraph with an anchor isn't blank even without words, since a link would lose its target.
  // A page break alone doesn't keep one.
  return block.kind === 'paragraph' && !block.runs.length && !block.rule && !block.anchors;
}

/** The band of art above the first text is drawn by the style sheet. Something that can be pictured is laid over it. */
function emitCover(walk: Walk, tab: Element): void {
  const { content, height, display } = getComputedStyle(tab, '::before');
  const band = Number.parseFloat(height);
  // Written this way round, the test also turns away a height of "auto", which is read as NaN.
  if (content === 'none' || display === 'none' || !(band > 20)) return;
  const frame = document.createElement('div');
  frame.style.cssText = `position:absolute;top:0;left:0;width:100%;height:${band}px;pointer-events:none`;
  // A pseudo-element can't be handed to `emitPicture`, so a real element of the same height takes
  // its place. It isn't removed here and stays in the page after the walk.
  tab.append(frame);
  emitPicture(walk, frame);
  const cover = walk.out.at(-1);
  if (cover?.kind === 'paragraph') cover.runs[0]!.bleed = true;
  frame.setAttribute('data-veskarune-overlay', 'cover');
}

function emitColumns(walk: Walk, element: Element): void {
  // Columns need a section of their own, which is written just between the direct parts of a tab
  // and not in a table. Elsewhere their content follows in one column.
  const isInText = !walk.inTable && element.parentElement?.hasAttribute(DOC_TAB_ATTR);
  const style = getComputedStyle(element);
  const count = Number(style.columnCount);
  if (!isInText || !(count > 1)) {
    emitParagraph(walk, element);
    return;
  }
  // Where the gap comes to nothing, 720 twips are used, which is half an inch.
  const section: DocxSection = { kind: 'section', columns: { count, gap: twips(style.columnGap) || 720 } };
  if (style.columnRuleStyle !== 'none') section.columns!.rule = true;
  walk.out.push(section);
  emitParagraph(walk, element);
  // This section without columns ends the one above, or the text that follows would be set in
  // columns too.
  walk.out.push({ kind: 'section' });
}

/** What covers nearly the whole page is its paper. */
function groundOf(): Element {
  const tab = document.querySelector(`[${DOC_TAB_ATTR}]`);
  if (tab) return tab;
  let ground: Element = document.body;
  const { scrollWidth, scrollHeight } = document.documentElement;
  // Each turn goes one level down, so the loop ends at the innermost element that is large enough.
  // On a page of 1000 by 2000, a child must be wider than 850 and higher than 1700.
  for (;;) {
    const inside = [...ground.children].find((child) => {
      const { width, height } = child.getBoundingClientRect();
      return width > scrollWidth * 0.85 && height > scrollHeight * 0.85 && visible(child);
    });
    if (!inside) return ground;
    ground = inside;
  }
}

function placeOf(link: Element): string {
  const id = link.getAttribute('href')!.slice(1);
  try {
    // "%C3%BC" becomes "ü", as the id is written in the element. A stray percent sign makes the
    // decoding throw, and then the text is used as it stands.
    return decodeURIComponent(id);
  } catch {
    return id;
  }
}

function optional<Name extends string>(
  name: Name,
  value: string | null | undefined,
): { [key in Name]?: string } {
  // An empty value is left out like a missing one, so the result has no key for it.
  return (value ? { [name]: value } : {}) as { [key in Name]?: string };
}
