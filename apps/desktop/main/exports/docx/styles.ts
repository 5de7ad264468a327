// The styles of a written document. Each takes the look that its paragraphs have on the page, so that whoever changes a
// style changes them all, and a run only says in what it differs.

import {
  AlignmentType,
  BorderStyle,
  type IParagraphStyleOptions,
  type IRunStylePropertiesOptions,
  type IStylesOptions,
  LineRuleType,
  ShadingType,
} from 'docx';
import { WORD_LINE } from '#shared/documents/line-spacing.ts';
import type { DocxBlock, DocxParagraph, DocxRun } from '#shared/exports/docx-model.ts';
import { regionalLanguage } from '../regional-language.ts';
import { isDefaultColor, legibleTextColor } from './colors.ts';

/**
 * Finds out how the paragraphs of each style look in a document and writes these looks as docx
 * styles. `looksOf` walks the blocks, groups the paragraphs by `styleOf` and lets `commonLook`
 * take the prevailing values of each group; `documentStyles` turns the result into defaults and
 * paragraph styles. `besideStyle` strips from a run what its style already says. A paragraph must
 * be written with the same surroundings that it was counted with, or it refers to a look taken
 * from others.
 */
export type StyleId =
  | 'Normal'
  | 'ListParagraph'
  | 'TableText'
  | 'FootnoteText'
  | 'Header'
  | 'Title'
  | 'Subtitle'
  | 'Caption'
  | 'Quote'
  | 'Code'
  | `Heading${number}`
  | `TOC${number}`;

/** What stands in a cell, a note or a running head has a style of its own there. */
export type Surroundings = 'Normal' | 'TableText' | 'FootnoteText' | 'Header';

/**
 * The order decides where several fit: a heading in a cell stays a heading, while a list item
 * there takes `TableText`, since the surroundings come before list and quote.
 */
export function styleOf(paragraph: DocxParagraph, around: Surroundings): StyleId {
  if (paragraph.name === 'title') return 'Title';
  if (paragraph.name === 'subtitle') return 'Subtitle';
  if (paragraph.heading) return `Heading${paragraph.heading}`;
  if (paragraph.contents) return `TOC${paragraph.contents}`;
  if (paragraph.code) return 'Code';
  if (paragraph.name === 'caption') return 'Caption';
  if (around !== 'Normal') return around;
  if (paragraph.list) return 'ListParagraph';
  return paragraph.quote ? 'Quote' : 'Normal';
}

export interface StyleLook {
  font?: string;
  sizeHalfPt?: number;
  color?: string;
  bold?: boolean;
  italics?: boolean;
  /** In twentieths of a point. */
  before: number;
  after: number;
  line: number;
}

export type StyleLooks = ReadonlyMap<StyleId, StyleLook>;

/** `behind` is the colour of the paper. */
export function looksOf(blocks: readonly DocxBlock[], behind: string): StyleLooks {
  const seen: Seen = { plain: new Map(), boxed: new Map() };
  collect(blocks, 'Normal', seen);
  // Later entries of a Map win, so a look from plain paragraphs replaces the one from boxes with
  // the same id.
  return new Map(
    [...seen.boxed, ...seen.plain].map(([id, paragraphs]) => {
      const look = commonLook(paragraphs, behind);
      return [id, id === 'Normal' ? plainLook(look) : look];
    }),
  );
}

/** All styles are based on the usual one, and none of them could take back that it is bold or blue. */
function plainLook({ font, sizeHalfPt, before, after, line }: StyleLook): StyleLook {
  return { ...(font && { font }), ...(sizeHalfPt && { sizeHalfPt }), before, after, line };
}

/** The run without what its style says already. */
export function besideStyle(run: DocxRun, look: StyleLook | undefined): DocxRun {
  if (!look) return run;
  const { font, sizeHalfPt, color, bold, italics, ...rest } = run;
  // A bold run in a bold style leaves `bold` out; a run in another colour than the style's keeps
  // its own. What a look doesn't cover, such as links and shades, passes through in `rest`.
  return {
    ...rest,
    ...(font && font !== look.font && { font }),
    ...(sizeHalfPt && sizeHalfPt !== look.sizeHalfPt && { sizeHalfPt }),
    ...(color && color !== look.color && { color }),
    ...(bold && !look.bold && { bold }),
    ...(italics && !look.italics && { italics }),
  };
}

/** What stands in a coloured box looks as the box wants it, and only counts where nothing else has the style. */
type Seen = Record<'plain' | 'boxed', Map<StyleId, DocxParagraph[]>>;

function collect(blocks: readonly DocxBlock[], around: Surroundings, seen: Seen, isBoxed = false): void {
  for (const block of blocks) {
    if (block.kind === 'paragraph') {
      const id = styleOf(block, around);
      // A code paragraph with a fill still counts as plain; it is boxed only when it stands within
      // a card.
      const all = (block.fill && id !== 'Code') || isBoxed ? seen.boxed : seen.plain;
      const known = all.get(id);
      if (known) known.push(block);
      else all.set(id, [block]);
      // `isBoxed` isn't handed on, because a note stands outside the box that refers to it.
      for (const { note } of block.runs) if (note) collect(note, 'FootnoteText', seen);
    } else if (block.kind === 'table') {
      // Cards only arrange their contents, which keep the style that they would have outside.
      const inside = block.layout === 'cards' ? around : 'TableText';
      for (const { cells } of block.rows) {
        for (const { runs, blocks: held = [], fill, lineHeight: line } of cells) {
          // A filled cell counts as a box among cards; in an ordinary table it counts as plain,
          // unless the table itself is within a box.
          const isCard = isBoxed || (block.layout === 'cards' && fill !== undefined);
          if (runs.length) collect([{ kind: 'paragraph', runs, ...(line && { line }) }], inside, seen, isCard);
          collect(held, inside, seen, isCard);
        }
      }
    } else if (block.heads) {
      collect([...block.heads.header, ...block.heads.footer], 'Header', seen);
    }
  }
}

function commonLook(paragraphs: readonly DocxParagraph[], behind: string): StyleLook {
  const runs = paragraphs.flatMap((paragraph) => paragraph.runs).filter(({ text }) => text.trim());
  // Links and code would distort the common look, so they count only when there is nothing else.
  const plain = runs.filter(({ link, code }) => !link && !code);
  const words = plain.length ? plain : runs;
  // Weighted by length: ten letters in one font outweigh two runs of four in another.
  const most = <Value>(read: (run: DocxRun) => Value | undefined) =>
    commonest(words.map((run) => [read(run), run.text.length]));
  // `every` is true for an empty list, so without the length a style with no words would turn
  // bold.
  const all = (test: (run: DocxRun) => unknown) => runs.length > 0 && runs.every(test);
  // The style takes the colour when it is no default, every counted run has it and legibility on
  // the paper left it as it was.
  const color = legibleTextColor(words[0]?.color, behind);
  const spaces = paragraphs.flatMap(({ space }) => space ?? []);
  const [font, sizeHalfPt] = [most((run) => run.font), most((run) => run.sizeHalfPt)];
  return {
    ...(font && { font }),
    ...(sizeHalfPt && { sizeHalfPt }),
    ...(color && !isDefaultColor(color) && words.every((run) => run.color === color) && { color }),
    ...(all(({ bold }) => bold) && { bold: true }),
    ...(all(({ italics }) => italics) && { italics: true }),
    before: commonest(spaces.map(({ before }) => [before, 1])) ?? 0,
    after: commonest(spaces.map(({ after }) => [after, 1])) ?? 0,
    line: commonest(paragraphs.map(({ line, runs: own }) => [line, own.length])) ?? 1.4,
  };
}

function commonest<Value>(values: readonly (readonly [Value | undefined, number])[]): Value | undefined {
  const weights = new Map<Value, number>();
  for (const [value, weight] of values)
    if (value !== undefined) weights.set(value, (weights.get(value) ?? 0) + weight);
  let best: Value | undefined;
  // The -1 lets a value of weight 0 win over none, such as the line height of paragraphs without
  // runs. On a tie the first one seen stays.
  for (const [value, weight] of weights) if (weight > (weights.get(best as Value) ?? -1)) best = value;
  return best;
}

const NAMES: Partial<Record<StyleId, string>> = {
  ListParagraph: 'List Paragraph',
  TableText: 'Table Text',
  FootnoteText: 'footnote text',
  Header: 'header',
  Caption: 'caption',
};

/** What a document has of the styles that it uses. */
export function documentStyles(looks: StyleLooks, lang: string): IStylesOptions {
  // The defaults come from ordinary paragraphs, else list items, else cells, else whatever look is
  // first; `PLAIN` serves a document without any.
  const usual = (['Normal', 'ListParagraph', 'TableText'] as const).find((id) => looks.has(id));
  const text = plainLook((usual ? looks.get(usual) : [...looks.values()][0]) ?? PLAIN);
  const base = spacingOf({ ...text, before: 0 });
  // The headings of the page come last and replace the prepared ones with the same id.
  const all = new Map([...plainHeadings(text), ...looks]);
  const styles = [...all].filter(([id]) => id !== 'Normal').map(([id, look]) => styleFor(id, look));
  const headings = Object.fromEntries(
    [1, 2, 3, 4, 5, 6].flatMap((level) => {
      const style = styles.find(({ id }) => id === `Heading${level}`);
      return style ? [[`heading${level}`, style]] : [];
    }),
  );
  // What goes under `default` is left out of `paragraphStyles` below, so that no id is defined
  // twice.
  const builtIn = (id: StyleId) => styles.find((style) => style.id === id);
  return {
    default: {
      document: {
        run: { ...runOf(text), ...(lang && { language: languageOf(lang) }) },
        paragraph: { spacing: base },
      },
      ...headings,
      ...(builtIn('Title') && { title: builtIn('Title')! }),
      ...(builtIn('ListParagraph') && { listParagraph: builtIn('ListParagraph')! }),
      ...(builtIn('Caption') && { caption: builtIn('Caption')! }),
      ...(builtIn('FootnoteText') && { footnoteText: builtIn('FootnoteText')! }),
    },
    paragraphStyles: styles.filter(
      ({ id }) => !/^(?:Heading\d|Title|ListParagraph|Caption|FootnoteText)$/.test(id),
    ),
  };
}

const PLAIN: StyleLook = { before: 0, after: 160, line: 1.4 };

/** For levels that the page hasn't used, when somebody writes on. */
function plainHeadings({ font, sizeHalfPt = 24 }: StyleLook): [StyleId, StyleLook][] {
  // With text of 24 half-points the first level gets 24 × 1.8 = 43.2, rounded to 43, and the last
  // two keep 24.
  return [1.8, 1.45, 1.2, 1.05, 1, 1].map((scale, at) => [
    `Heading${at + 1}`,
    {
      ...(font && { font }),
      sizeHalfPt: Math.round(sizeHalfPt * scale),
      bold: true,
      before: 400,
      after: 120,
      line: 1.25,
    },
  ]);
}

function styleFor(id: StyleId, look: StyleLook): IParagraphStyleOptions {
  // Only headings and titles keep their space before; for others `paragraphLook` writes a notable
  // one on the paragraph itself.
  const spacing = spacingOf(look);
  const isHeading = /^(?:Heading|Title)/.test(id);
  // `TOC3` gives 3 and an indent of 280 × 2 = 560; ids outside the contents give undefined and
  // become quick styles.
  const level = /^TOC(\d)/.exec(id)?.[1];
  return {
    id,
    name: NAMES[id] ?? id.replace(/^(Heading)(\d)/, 'heading $2').replace(/^TOC(\d)/, 'toc $1'),
    basedOn: 'Normal',
    ...(isHeading && { next: 'Normal' }),
    ...(!level && { quickFormat: true }),
    run: { ...runOf(look), ...(id === 'Code' && { font: 'Consolas' }) },
    paragraph: {
      spacing: { ...spacing, before: isHeading ? spacing.before : 0 },
      ...(isHeading && { keepNext: true, keepLines: true }),
      ...(id === 'Quote' && {
        indent: { left: 280 },
        border: { left: { style: BorderStyle.SINGLE, size: 18, color: 'C9CFCB', space: 10 } },
      }),
      ...(id === 'Code' && {
        shading: { type: ShadingType.CLEAR, color: 'auto', fill: 'F4F5F1' },
        alignment: AlignmentType.LEFT,
      }),
      ...(level && { indent: { left: 280 * (Number(level) - 1) } }),
    },
  };
}

function runOf({ font, sizeHalfPt, color, bold, italics }: StyleLook): IRunStylePropertiesOptions {
  return {
    ...(font && { font }),
    ...(sizeHalfPt && { size: sizeHalfPt }),
    ...(color && { color }),
    ...(bold && { bold }),
    ...(italics && { italics }),
  };
}

function spacingOf({ before, after, line }: Pick<StyleLook, 'before' | 'after' | 'line'>) {
  // Negative space becomes 0, and more than 600 becomes 600.
  const within = (value: number) => Math.round(Math.min(600, Math.max(0, value)));
  return { before: within(before), after: within(after), ...lineSpacing(line) };
}

/** `line` is the distance of lines on the page, as a share of the letters' size. */
export function lineSpacing(line: number) {
  // AUTO counts in 240ths of a line: a `line` equal to `WORD_LINE` gives 240, and the limits keep
  // the result between 216 and 600.
  const lines = Math.min(2.5, Math.max(0.9, line / WORD_LINE));
  return { line: Math.round(lines * 240), lineRule: LineRuleType.AUTO };
}

function languageOf(lang: string): { value: string; bidirectional?: string } {
  const value = regionalLanguage(lang);
  // The word boundary lets `ar-EG` match but not a longer code such as `arn`. Word keeps the
  // language of right-to-left text apart, so these need `bidirectional` as well.
  return /^(?:ar|fa|he|ur|ps|yi|dv|ckb|ug)\b/.test(value) ? { value, bidirectional: value } : { value };
}
