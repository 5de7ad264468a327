// Finds the title, the headings, the paragraphs and the lists in the lines of a printed text. All that is left of them is
// where each line stands and how large it is.
import { bodySize, withoutPageEdges } from './page-edges.ts';
import type { PdfLine } from './pdf-lines.ts';
import { joinLines, wordsOf } from './pdf-words.ts';
import { isRightToLeft } from './reading-order.ts';
import { type Column, columnsOf } from './text-columns.ts';
import { listMark, type Passage, passagesOf } from './text-passages.ts';

export type PdfBlock =
  | { kind: 'heading'; level: 2 | 3; text: string }
  | { kind: 'paragraph'; text: string }
  | { kind: 'list'; items: PdfListItem[] };

export interface PdfListItem {
  text: string;
  /** 0 for the outermost. */
  level: number;
  /** The number before it, where there was one. */
  number?: number;
  /** It was a letter. */
  isLetter?: boolean;
}

export interface StructuredPdf {
  /** Empty when nothing at the top of the first page stands out. */
  title: string;
  blocks: PdfBlock[];
}

/** Larger than the text by this much is a heading, and by that much a title. */
const HEADING = 1.12;
const TITLE = 1.3;
const LONGEST_HEADING = 200;
/** Above a title there may be a date, and whom it is from. */
const LINES_ABOVE = 2;
const SHORT_LINE = 60;

export function structurePdf(all: readonly PdfLine[]): StructuredPdf {
  const lines = withoutPageEdges(isRightToLeft(all.map(({ text }) => text).join('')) ? mirrored(all) : all);
  const body = bodySize(lines);
  const column = columnsOf(lines, HEADING * body);
  const passages = passagesOf(lines, { body, heading: HEADING * body, column });
  const words = wordsOf(lines.map(({ text }) => text));
  const textOf = (passage: Passage): string => joinLines(passage, words);

  const title = titleOf(passages, body);
  const rest = passages.filter((passage) => passage !== title);
  const isHeading = (passage: Passage): boolean =>
    sizeOf(passage) >= HEADING * body && textOf(passage).length <= LONGEST_HEADING;
  const largest = Math.max(0, ...rest.filter(isHeading).map(sizeOf));
  const listed = listedPassages(rest, column, isHeading);

  const blocks: PdfBlock[] = [];
  let list: Passage[] = [];
  const endList = (): void => {
    if (list.length > 0) blocks.push({ kind: 'list', items: itemsOf(list, textOf) });
    list = [];
  };
  for (const passage of rest) {
    if (listed.has(passage)) {
      if (beginsList(passage, list.at(-1))) endList();
      list.push(passage);
      continue;
    }
    endList();
    const text = textOf(passage);
    if (!isHeading(passage)) blocks.push({ kind: 'paragraph', text });
    else blocks.push({ kind: 'heading', level: sizeOf(passage) > largest - 1 ? 2 : 3, text });
  }
  endList();
  return { title: title ? textOf(title) : '', blocks };
}

/** A text that begins on the right is measured from there. */
function mirrored(lines: readonly PdfLine[]): PdfLine[] {
  return lines.map((line) => ({ ...line, x: -line.end, end: -line.x }));
}

/** The largest text of the first page, if it stands on top: what leads to other words keeps its place before them. */
function titleOf(passages: readonly Passage[], body: number): Passage | undefined {
  const pageOf = ([line]: Passage['lines']) => line!.page;
  const first = passages.filter(({ lines }) => pageOf(lines) === pageOf(passages[0]!.lines));
  const size = Math.max(0, ...first.map(sizeOf));
  const title = first.find((passage) => sizeOf(passage) === size);
  const length = title?.lines.reduce((sum, { text }) => sum + text.length, 0) ?? 0;
  const above = first.slice(0, first.indexOf(title!)).flatMap(({ lines }) => lines);
  const leadsOn = /[:：]\s*$/.test(title?.lines.at(-1)?.text ?? '');
  const isShort = above.length <= LINES_ABOVE && above.every(({ text }) => text.length <= SHORT_LINE);
  const isOnTop = above.length === 0 || (isShort && !leadsOn);
  return size >= TITLE * body && length <= LONGEST_HEADING && isOnTop ? title : undefined;
}

function sizeOf({ lines }: Passage): number {
  return Math.round(Math.max(...lines.map(({ size }) => size)) * 2) / 2;
}

/**
 * Those with a mark or a number before them, and those that stand further in than the text, one right below the other: the
 * points of a printed list are drawn, not written.
 */
function listedPassages(
  passages: readonly Passage[],
  column: (line: PdfLine) => Column,
  isHeading: (passage: Passage) => boolean,
): Set<Passage> {
  const firstLineIndents = passages.flatMap(({ lines: [first, second] }) =>
    second && !listMark(first!) && first!.x > second.x + 1 ? [first!.x - second.x] : [],
  );
  const isInwards = ({ lines }: Passage): boolean => {
    const [first] = lines;
    const indent = Math.min(...lines.map(({ x }) => x)) - column(first!).left;
    const isParagraph = lines.length === 1 && firstLineIndents.some((usual) => Math.abs(usual - indent) < 1);
    return indent > first!.size / 2 && !isParagraph;
  };
  const mayBeItem = passages.map(
    (passage) => !isHeading(passage) && (listMark(passage.lines[0]!) !== null || isInwards(passage)),
  );
  const belongs = (at: number): boolean => {
    const [before, passage] = [passages[at - 1], passages[at]];
    if (!before || !passage || !mayBeItem[at - 1] || !mayBeItem[at]) return false;
    const areMarked = [before, passage].every(({ lines }) => listMark(lines[0]!));
    return areMarked || !passage.isApart;
  };
  return new Set(
    passages.filter(
      ({ lines }, at) => mayBeItem[at] && (belongs(at) || belongs(at + 1) || listMark(lines[0]!)?.isPoint),
    ),
  );
}

function beginsList({ lines, isApart }: Passage, before: Passage | undefined): boolean {
  const mark = listMark(lines[0]!);
  const last = before && listMark(before.lines[0]!);
  return isApart && (!mark || !last || mark.number === 1 || mark.isPoint !== last.isPoint);
}

function itemsOf(list: readonly Passage[], textOf: (passage: Passage) => string): PdfListItem[] {
  const leftOf = ({ lines }: Passage) => Math.round(lines[0]!.x / 4);
  const edges = [...new Set(list.map(leftOf))].toSorted((a, b) => a - b);
  return list.map((passage) => {
    const mark = listMark(passage.lines[0]!);
    const text = textOf(passage).slice(mark?.length ?? 0);
    return {
      text,
      level: edges.indexOf(leftOf(passage)),
      ...(mark?.number !== undefined && { number: mark.number }),
      ...(mark?.isLetter && { isLetter: true }),
    };
  });
}
