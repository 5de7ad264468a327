// How a paragraph stands on the paper: its side, its indents, its list, the space and the colour around it.
import {
  AlignmentType,
  BorderStyle,
  type IParagraphOptions,
  LeaderType,
  LineRuleType,
  ShadingType,
  TabStopType,
} from 'docx';
import { type DocxBorder, type DocxParagraph, type DocxRun, LIST_STEP } from '#shared/exports/docx-model.ts';
import type { Lists } from './numbering.ts';
import { lineSpacing, type StyleLook } from './styles.ts';

/** What a paragraph follows. */
export type Above = DocxParagraph | 'table' | 'nothing';

export interface Boxed {
  /** The colour of the box that it stands in, when it isn't that of the paper. */
  fill: string | undefined;
  /** Of the text, in twentieths of a point. */
  width: number;
}

interface Sheet {
  lists: Lists;
  sheetWidth: number;
  topMargin: number;
}

export const NO_SPACE = { before: 0, after: 0 };

export function paragraphLook(
  block: DocxParagraph,
  look: StyleLook | undefined,
  { fill, width }: Boxed,
  above: Above,
  sheet: Sheet,
): IParagraphOptions {
  const cover = block.runs.find(({ bleed }) => bleed);
  const reference = block.list && sheet.lists.referenceFor(block.list);
  const alignment = alignmentOf(block);
  return {
    ...(alignment && { alignment }),
    ...(block.rtl && { bidirectional: true }),
    ...(reference
      ? { numbering: { reference, level: block.list!.level } }
      : indentOf(block, fill ? BOX_ROOM * 20 : 0)),
    ...(block.pageBreakBefore && { pageBreakBefore: true }),
    ...(block.rule && { thematicBreak: true }),
    ...(fill && boxOf(fill)),
    ...(block.border && { border: linesOf(block.border) }),
    ...(block.contents && {
      tabStops: [{ type: TabStopType.RIGHT, position: width, leader: LeaderType.DOT }],
    }),
    ...(cover ? { spacing: belowCover(cover, sheet) } : spacingOf(block, look, above)),
  };
}

/** Text from right to left begins on the right by itself. */
function alignmentOf({ align, rtl }: DocxParagraph) {
  if (align === 'center') return AlignmentType.CENTER;
  if (align === 'justify') return AlignmentType.JUSTIFIED;
  if (align === 'right') return rtl ? undefined : AlignmentType.RIGHT;
  return align === 'left' && rtl ? AlignmentType.LEFT : undefined;
}

function indentOf({ indent, list }: DocxParagraph, room: number): Pick<IParagraphOptions, 'indent'> {
  const start = (indent?.start ?? (list ? list.level * LIST_STEP : 0)) + room;
  const end = (indent?.end ?? 0) + room;
  const written = {
    ...(start && { left: start }),
    ...(end && { right: end }),
    ...(indent?.firstLine && { firstLine: indent.firstLine }),
    ...(indent?.hanging && { hanging: indent.hanging }),
  };
  return Object.keys(written).length ? { indent: written } : {};
}

/** Between a box's edge and its words, in points. Paragraphs with the same edges share one box. */
const BOX_ROOM = 8;

function boxOf(fill: string): Pick<IParagraphOptions, 'border' | 'shading'> {
  const edge = { style: BorderStyle.SINGLE, size: 4, color: fill, space: BOX_ROOM };
  return {
    shading: { type: ShadingType.CLEAR, color: 'auto', fill },
    border: { top: edge, bottom: edge, left: edge, right: edge },
  };
}

function linesOf({ sides, color = 'auto', size }: DocxBorder): IParagraphOptions['border'] {
  const line = { style: BorderStyle.SINGLE, size, color, space: 4 };
  if (sides === 'box') return { top: line, bottom: line, left: line, right: line };
  return sides === 'ends' ? { top: line, bottom: line } : { [sides]: line };
}

const BELOW_TABLE = 200;
const MOST_SPACE = 600;
/** A difference that is worth saying, in twentieths of a point. */
const NOTICED = 40;
const NOTICED_IN_LINES = 0.05;

/**
 * Where a paragraph stands further from its neighbours than its style says, or nearer to the next one, as lines of an address, and
 * where its own lines do.
 */
function spacingOf(
  { space, heading, line }: DocxParagraph,
  look: StyleLook | undefined,
  above: Above,
): Pick<IParagraphOptions, 'spacing'> {
  const own = { ...NO_SPACE, ...space };
  const usual = heading ? (look?.before ?? 0) : 0;
  // As on the page, the larger space of two neighbours is between them.
  const taken = typeof above === 'string' ? own.before : Math.max(usual, above.space?.after ?? 0);
  const before = above === 'table' ? BELOW_TABLE : own.before > taken + NOTICED ? own.before : 0;
  const isApart = look && space && Math.abs(own.after - look.after) > NOTICED;
  const spacing = {
    ...(before > NOTICED && { before: Math.min(MOST_SPACE, before) }),
    ...(isApart && { after: Math.min(MOST_SPACE, own.after) }),
    ...(look && line && Math.abs(line - look.line) > NOTICED_IN_LINES && lineSpacing(line)),
  };
  return Object.keys(spacing).length ? { spacing } : {};
}

const ROOM_BELOW_COVER_PX = 40;

/** The text begins below the cover, which reaches up to the edge of the sheet. */
function belowCover({ imageW = 1, imageH = 1 }: DocxRun, { sheetWidth, topMargin }: Sheet) {
  const height = ((imageH * sheetWidth) / imageW + ROOM_BELOW_COVER_PX) * 15;
  return {
    before: 0,
    after: Math.max(0, Math.round(height - topMargin)),
    line: 20,
    lineRule: LineRuleType.EXACT,
  };
}
