// Writes the body of a Word file as the blocks of a document's tab.
import type { Element } from 'domhandler';
import { escapeHtml } from '../../text/escape-html.ts';
import { TOC_ATTR } from '../document-markup.ts';
import { childrenOf, first, nameOf, unwrapped, within } from './archive.ts';
import { type CodeContext, codeTextOf } from './code-lines.ts';
import { isContentsLine } from './contents-lines.ts';
import { isGone, joinedParagraphs } from './joined-paragraphs.ts';
import { onColour } from './letter-looks.ts';
import type { ListMark } from './lists.ts';
import { type ParagraphContext, paragraphHtml } from './paragraph-block.ts';
import { endSection, PAGE_END } from './sections.ts';
import { tableHtml } from './table-block.ts';

export interface WalkContext extends ParagraphContext, CodeContext {
  /** The contents of the file list its headings, as those of a page do. */
  listsHeadings?: boolean;
}

export interface Walked {
  blocks: string[];
  paragraphs: number;
  tables: number;
}

export function walk(container: Element, context: WalkContext, walked: Walked = emptyWalk()): Walked {
  const body = new OpenBlocks(context, walked);
  for (const el of joinedParagraphs(unwrapped(container))) {
    if (nameOf(el) === 'p') body.addParagraph(el);
    else if (nameOf(el) === 'tbl') body.addTable(el);
  }
  body.close();
  const [last] = childrenOf(container, 'sectPr');
  if (last) body.endSection(last);
  return walked;
}

function emptyWalk(): Walked {
  return { blocks: [], paragraphs: 0, tables: 0 };
}

/** The blocks so far, with what may go on in the next paragraph: lines of code, lists, and a section. */
class OpenBlocks {
  readonly #context: WalkContext;
  readonly #walked: Walked;
  readonly #blocks: string[];
  /** One for each level. */
  readonly #lists: ListMark[] = [];
  #code: string[] | null = null;
  /** Blank paragraphs behind the last line of code: they belong to it once another one follows. */
  #blankLines = 0;
  /** A text box has no place in a list: its words stand below. */
  #boxes: Element[] = [];
  #sectionFrom: number;
  /** The last paragraph of the section before has ended the page. */
  #hasEndedPage = false;

  constructor(context: WalkContext, walked: Walked) {
    this.#context = context;
    this.#walked = walked;
    this.#blocks = walked.blocks;
    this.#sectionFrom = walked.blocks.length;
  }

  addParagraph(paragraph: Element): void {
    this.#walked.paragraphs++;
    const section = first(paragraph, 'pPr', 'sectPr');
    const from = this.#blocks.length;
    if (this.#context.listsHeadings && isContentsLine(paragraph, this.#context)) this.#addContents();
    else if (section || !isGone(paragraph)) {
      const line = codeTextOf(paragraph, this.#context);
      if (line === null) this.#addWords(paragraph, section !== undefined);
      else this.#addCode(line);
    }
    if (!section) return;
    const endsPage = this.#blocks.length > from && this.#blocks.at(-1)!.endsWith(PAGE_END);
    this.endSection(section);
    this.#hasEndedPage = endsPage;
  }

  addTable(table: Element): void {
    const html = tableHtml(table, this.#context, (cell, look) => {
      const inner = walk(cell, { ...this.#context, ...look, isInBox: true });
      this.#walked.paragraphs += inner.paragraphs;
      this.#walked.tables += inner.tables;
      return inner.blocks;
    });
    if (!html) return;
    this.#walked.tables++;
    this.close();
    this.#blocks.push(html);
  }

  endSection(properties: Element): void {
    this.#closeCode();
    this.#sectionFrom = endSection(this.#blocks, this.#sectionFrom, properties, this.#hasEndedPage);
  }

  close(): void {
    this.#closeCode();
    this.#closeLists(0);
  }

  /** The contents of a document follow its headings by themselves. */
  #addContents(): void {
    this.close();
    if (this.#blocks.at(-1) !== CONTENTS) this.#blocks.push(CONTENTS);
  }

  #addCode(line: string): void {
    this.#closeLists(0);
    this.#code = [...(this.#code ?? []), ...Array<string>(this.#code ? this.#blankLines : 0).fill(''), line];
    this.#blankLines = 0;
  }

  #addWords(paragraph: Element, endsSection: boolean): void {
    const { html, list, isBlank = false, begins, ends } = paragraphHtml(paragraph, this.#context);
    const boxes = [...within(paragraph, 'txbxContent', ['txbxContent', 'Fallback', 'del', 'moveFrom'])];
    // A paragraph may be there only to hold a text box, or to end a section.
    const isOfUse = boxes.length > 0 || endsSection;
    if (isBlank && !isOfUse && this.#code) {
      this.#blankLines++;
      return;
    }
    this.#closeCode();
    if (begins) {
      this.#closeLists(0);
      // Nothing may stand on this one yet.
      if (this.#blocks.length > 0 && !this.#blocks.at(-1)!.endsWith(PAGE_END)) this.#blocks.push(PAGE_END);
    }
    if (list) this.#openLists(list);
    else this.#closeLists(0);
    if (!isBlank || !isOfUse) this.#blocks.push(html);
    this.#boxes.push(...boxes);
    if (!list || endsSection || ends) this.#closeLists(0);
    if (ends) this.#blocks.push(PAGE_END);
  }

  /** Until an item of that list can be written. */
  #openLists(item: ListMark & { level: number }): void {
    const lists = this.#lists;
    this.#closeLists(item.level + 1);
    if (lists.length === item.level + 1 && !goesOn(lists.at(-1)!, item)) this.#closeLists(item.level);
    while (lists.length < item.level + 1) {
      // A level that was left out has no items of its own.
      const isOwn = lists.length === item.level;
      lists.push(isOwn ? item : { ...item, number: Number.NaN });
      this.#blocks.push(isOwn ? listTag(item) : `<${item.kind}>`);
    }
    lists[item.level] = item;
  }

  #closeLists(until: number): void {
    while (this.#lists.length > until) this.#blocks.push(`</${this.#lists.pop()!.kind}>`);
    if (until > 0) return;
    const boxes = this.#boxes;
    this.#boxes = [];
    for (const box of boxes) walk(box, { ...this.#context, ...onColour(''), isInBox: true }, this.#walked);
  }

  /** Blank lines behind the last line of code are paragraphs again. */
  #closeCode(): void {
    if (!this.#code) return;
    this.#blocks.push(`<pre><code>${escapeHtml(this.#code.join('\n'))}</code></pre>`);
    for (; this.#blankLines > 0; this.#blankLines--) this.#blocks.push('<p><br></p>');
    this.#code = null;
  }
}

const CONTENTS = `<nav ${TOC_ATTR}></nav>`;

function goesOn(last: ListMark, next: ListMark): boolean {
  if (next.kind === 'ol') return last.kind === 'ol' && next.number === last.number + 1;
  return last.kind === 'ul' && (last.checked === undefined) === (next.checked === undefined);
}

function listTag({ kind, number, format, checked }: ListMark): string {
  if (kind === 'ul') return checked === undefined ? '<ul>' : '<ul data-lx-list="check">';
  const start = number === 1 ? '' : ` start="${number}"`;
  return `<ol${start}${format ? ` style="list-style-type:${format}"` : ''}>`;
}
