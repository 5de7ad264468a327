// A Word file as a document page.

import { type Element, isTag } from 'domhandler';
import { DOC_V1, VISUAL_CONTRACT_ATTR } from '../../page/format/visual-contracts.ts';
import type { LeftOut } from '../../service/conversions.ts';
import { escapeHtml } from '../../text/escape-html.ts';
import { WATERMARK_ATTR } from '../document-markup.ts';
import { WORD_LINE } from '../line-spacing.ts';
import { attr, type DocxArchive, type DocxPart, first, nameOf, openDocx, textOf, within } from './archive.ts';
import { markCaptions, withCountedCaptions, withKnownCaptions } from './captions.ts';
import { isTypescript } from './code-lines.ts';
import { contentsAreHeadings } from './contents-lines.ts';
import { headingsCss } from './heading-looks.ts';
import { listMarks } from './lists.ts';
import { readNotes } from './notes.ts';
import { placeNumberedEquations } from './numbered-equations.ts';
import { hasTurnedPages, pageNumberAttrs, paperAttrs } from './paper.ts';
import { inlineHtml, withKnownPlaces } from './paragraphs.ts';
import { hasUnshownPictures, type KeepPicture, pictureAddresses } from './pictures.ts';
import { runningHeads } from './running-heads.ts';
import { type DocxDefaults, defaultsCss, readStyles } from './styles.ts';
import { type WalkContext, walk } from './walk.ts';
import { watermarkOf } from './watermark.ts';

export interface DocxPage {
  html: string;
  leftOut: LeftOut[];
  paragraphs: number;
  tables: number;
}

/** Fails when the file is no Word document. */
export function convertDocxToDoc(
  file: Uint8Array,
  { title, keepPicture }: { title: string; keepPicture: KeepPicture },
): DocxPage {
  const archive = openDocx(file);
  const body = first(archive.main().xml, 'document', 'body');
  if (!body) throw new Error('no document inside the archive');
  const styles = readStyles(archive);
  const targets = linkTargets(body);
  placeBookmarks(body);
  const notes = readNotes(archive);
  const lang =
    attr(first(archive.main('styles').xml, 'styles', 'docDefaults', 'rPrDefault', 'rPr', 'lang'), 'val') ??
    'en';
  const captions = markCaptions(body, lang);
  const equations = placeNumberedEquations(body);
  const picturesOf = pictureAddresses(archive, keepPicture);
  const listMark = listMarks(archive).markFor;
  const listsHeadings = contentsAreHeadings(body, { styles });
  const isTyped = isTypescript(body, { styles });
  const contextFor = (part: DocxPart): WalkContext => ({
    styles,
    targets,
    captions,
    equations,
    links: part.links,
    listMark,
    pictureAt: picturesOf(part),
    noteMark: notes.markFor,
    listsHeadings,
    isTypescript: isTyped,
  });
  const walked = walk(body, contextFor(archive.main()));
  const { paragraphs, tables } = walked;
  const blocks = withCountedCaptions(walked.blocks);
  const heads = runningHeads(archive, body, contextFor);
  const watermark = watermarkOf(archive);
  const behind = watermark.words && ` ${WATERMARK_ATTR}="${escapeHtml(watermark.words)}"`;
  const html = [
    '<!doctype html>',
    `<html lang="${escapeHtml(lang)}">`,
    '<head>',
    '<meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<title>${escapeHtml(title)}</title>`,
    `<link rel="stylesheet" href="${DOC_V1.renderCss}">`,
    unsaidRoomCss(styles.defaults),
    defaultsCss(styles.defaults),
    headingsCss(styles),
    '</head>',
    '<body>',
    `<article ${VISUAL_CONTRACT_ATTR}="${DOC_V1.id}" data-lx-doc data-lx-doc-look="docs"${paperAttrs(archive, body)}${behind}>`,
    `<section data-lx-doc-tab data-lx-doc-tab-title="${escapeHtml(title)}"${heads.tabAttrs}${pageNumberAttrs(body)}>`,
    heads.header,
    [...heads.above, ...blocks, ...heads.below].join('\n') || '<p><br></p>',
    notes.region((paragraph, kind) =>
      inlineHtml(paragraph, { ...contextFor(archive.main(`${kind}s`)), isInNote: true }),
    ),
    heads.footer,
    '</section>',
    '</article>',
    '</body>',
    '</html>',
    '',
  ];
  return {
    html: withKnownCaptions(
      withKnownPlaces(html.filter((line, at) => line || at === html.length - 1).join('\n')),
    ),
    leftOut: [
      ...leftOutOf(archive, body),
      ...(watermark.isPicture ? (['watermark'] as const) : []),
      ...(hasTurnedPages(body) ? (['turned'] as const) : []),
    ],
    paragraphs,
    tables,
  };
}

/**
 * A file that says nothing of its spacing means single lines without gaps, also in tables and lists. What it does say stands in later
 * rules, and wins. Titles keep the room that a page gives them.
 */
function unsaidRoomCss({ lineHeight, beforePt, afterPt }: DocxDefaults): string {
  const rules = [
    !lineHeight && `[data-lx-doc-tab]{line-height:${WORD_LINE}}\n[data-lx-doc-tab] table{line-height:inherit}`,
    // Items of one list stand close together also where paragraphs have gaps.
    !beforePt && !afterPt && '[data-lx-doc-tab] :is(ul,ol,li){margin-top:0;margin-bottom:0}',
    '[data-lx-doc-tab] p:where(:not([data-lx-style])){margin-top:0;margin-bottom:0}',
  ];
  return `<style>${rules.filter(Boolean).join('\n')}</style>`;
}

/** The bookmarks that links lead to, or whose page is told. Some links are fields, whose instructions may be cut into several runs. */
function linkTargets(body: Element): Set<string> {
  const anchors = [...within(body, 'hyperlink')].flatMap((link) => attr(link, 'anchor') ?? []);
  const fields = [
    ...[...within(body, 'instrText')].map(textOf),
    ...[...within(body, 'fldSimple')].map((field) => attr(field, 'instr') ?? ''),
  ];
  return new Set([
    ...anchors,
    ...Array.from(
      fields.join('').matchAll(/\\l\s+"([^"]+)"|PAGEREF\s+"?([^\s"\\]+)/gi),
      ([, link, place]) => (link ?? place)!,
    ),
  ]);
}

/** Those between paragraphs, and before a table, mark the next paragraph. */
function placeBookmarks(body: Element): void {
  for (const mark of [...within(body, 'bookmarkStart', ['p'])]) paragraphBehind(mark)?.children.unshift(mark);
}

function paragraphBehind(mark: Element): Element | undefined {
  for (let next = mark.next; next; next = next.next) {
    if (!isTag(next)) continue;
    const [paragraph] = nameOf(next) === 'p' ? [next] : within(next, 'p');
    if (paragraph) return paragraph;
  }
  return undefined;
}

/** Diagrams count among the charts: both are drawn by the program that made them. So are boxes with arrows between them. */
function leftOutOf(archive: DocxArchive, body: Element): LeftOut[] {
  const hasComments = first(archive.main('comments').xml, 'comments', 'comment') !== undefined;
  const hasCharts = ['chart', 'relIds'].some((name) => !within(body, name).next().done) || hasDrawnChart(body);
  const hasChanges = ['ins', 'del', 'moveFrom'].some((name) => !within(body, name).next().done);
  return [
    ...(hasComments ? (['comments'] as const) : []),
    ...(hasCharts ? (['charts'] as const) : []),
    ...(hasUnshownPictures(archive) ? (['pictures'] as const) : []),
    ...(hasChanges ? (['changes'] as const) : []),
  ];
}

/** A single line or arrow is an ornament, or points at something in the text. */
function hasDrawnChart(body: Element): boolean {
  const forms = [...within(body, 'prstGeom', ['Fallback'])].map((form) => attr(form, 'prst') ?? '');
  return (
    forms.filter((form) => /connector|arrow|^line$/i.test(form)).length > 2 &&
    forms.some((form) => /flowchart|rect|ellipse|diamond/i.test(form))
  );
}
