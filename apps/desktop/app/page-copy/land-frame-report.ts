// Takes what the document frame reports into the page copy. The shell can't read the frame, so a change that finds no
// place in the copy is kept until the frame has sent its whole page; nothing that a person did is dropped in silence.
import { DOC_THEME_ATTR } from '#shared/documents/doc-themes.ts';
import { DOC_COVER_ATTR } from '#shared/documents/document-markup.ts';
import { applyDocDesign, applyDocTheme } from '#shared/documents/dom/apply-design.ts';
import { followDocCover } from '#shared/documents/dom/cover-style.ts';
import type { ContentReport } from '#shared/frame/content-report.ts';
import type { FrameReportStamp } from '#shared/frame/report-stamp.ts';
import type { applyMotionOps } from '#shared/motion/dom/apply-operations.ts';
import type { MotionOp } from '#shared/motion/scene-operations.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf, elementsHolding, idsIn } from '#shared/page/dom/id-marks.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { markupOf, oneElement } from '#shared/page/dom/one-element.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import type { EditOp, ElementDeleteOp, ElementInsertOp } from '#shared/page/edit-operation.ts';
import { createLogger } from '../core/log/logger.ts';
import type { FrameDocSeq } from '../editor/frame/document-sequence.ts';
import { applyOp } from './apply-operation.ts';
import { authoredSignature } from './authored-signature.ts';
import { becomeLike, holdLike, lastTakenOut } from './become-like.ts';
import { editionOf } from './copy-watch.ts';
import type { landColours } from './deck-recolour.ts';
import { authoredAfter } from './drawn-markup.ts';
import { authoredReorder } from './drawn-reorder.ts';
import { authoredBack, noteStep } from './drawn-steps.ts';
import { holdersOf, soleHolder } from './id-index.ts';
import { restorePlayObjects } from './play-objects.ts';
import { describePayloadShape, keyedChildren, reconcileBodyChildrenFrom } from './reconcile-body.ts';
import { applyElementReplace, idFromOuterHTML } from './replace-element.ts';
import { applySheetCellOps } from './sheet-cells.ts';
import { noteSourceDocChanged, type SourceDocument } from './source-document.ts';
import { beforeChange } from './source-text.ts';
import { removeOne, restoreOne, shownAsRemoved } from './structure-steps.ts';
import { isTypedInDrawn } from './typed-in-drawn.ts';
import type { UnseenCells } from './unseen-cells.ts';

/** The shell's side of one document frame, as far as its reports need it. */
export interface FrameSide {
  sequence: FrameDocSeq;
  /** Ids of edited elements that the copy doesn't know. */
  unplaced: Set<string>;
  /** When the frame was last asked for its whole page. */
  askedAt?: number;
  /** The live markup that the last operation told of, and the state of the copy since. */
  landed?: { markup: string; doc: Document; edition: number } | undefined;
  /** What others have typed into sheets, as long as the frame hasn't taken it in. */
  unseen?: UnseenCells;
  /** Sends the frame "page:read"; it answers with a report of the whole body. */
  readPage(): void;
  /**
   * Makes a change and shows the frame the page with it. The latest page is on its way there: the person's words it gets from the
   * frame, but a tick in a checklist, or other colours, would go again. Answers whether the copy has changed.
   */
  showing?(change: () => boolean): boolean;
  /** Somebody types in an element that a script of the page has drawn. */
  typedInDrawn?(): void;
  /** Whether a script of the page draws what this markup shows: then it is no edit. */
  isScriptOwnedEdit?(html: string): boolean;
}

/** Answers whether the copy has changed. */
export function landOperation(
  copy: SourceDocument,
  op: EditOp & Partial<FrameReportStamp>,
  frame: FrameSide,
): boolean {
  const isOfDocument = op.type === 'attributeChange' && /^data-lx-doc-/.test(op.attribute);
  return landIn(copy.doc, op, isOfDocument, frame, () => {
    if (isTypedInDrawn(copy.doc, op)) frame.typedInDrawn?.();
    if (applyAny(copy.doc, op, frame)) return;
    const isDrawn =
      op.type === 'textEdit' && !!op.shownBefore && !holdersOf(copy.doc, op.elementId ?? '').length;
    // An element that came a moment ago may still wait for its place.
    if (isDrawn && !frame.unplaced.size) frame.typedInDrawn?.();
    ask(frame, op.elementId);
  });
}

/** Answers whether the copy has changed. */
export function landContentReport(
  copy: SourceDocument,
  report: ContentReport & Partial<FrameReportStamp>,
  frame: FrameSide,
): boolean {
  const { elements, attributeOps, html, machine, selector, isWritten } = report;
  const tellsStep = !html && !elements && !report.cellOps && attributeOps?.length !== 0;
  return landIn(copy.doc, report, tellsStep, frame, () => {
    if (report.isToBeRead) readAgain(frame);
    for (const { elementId, outerHTML } of elements ?? [])
      landElement(copy.doc, elementId, outerHTML, frame, isWritten);
    for (const { elementId, attribute, value: newValue } of attributeOps ?? []) {
      const op = { type: 'attributeChange', elementId, attribute, newValue, timestamp: Date.now() } as const;
      if (!applyAny(copy.doc, op, frame)) ask(frame, elementId);
    }
    if (report.recolour !== undefined) turnColours?.(copy.doc, report);
    if (report.motionOps) landScenes(copy.doc, report.motionOps, frame);
    if (report.docDesign !== undefined) {
      beforeChange(copy.doc);
      applyDocDesign(copy.doc, report.docDesign);
    }
    if (html === undefined || elements?.length) return;
    if (!frame.unplaced.size && holdsLanded(copy.doc, html, frame)) return;
    if (selector === 'body') {
      if (isWritten) {
        frame.unplaced.clear();
        landBody(copy.doc, html, frame, true);
      } else if (frame.unplaced.size) placeFrom(copy.doc, html, frame);
      // On its own, the runtime reports a whole page only for the ids that it gave.
      else if (!machine) landBody(copy.doc, html, frame);
      return;
    }
    const id = idFromOuterHTML(html);
    if (id) landElement(copy.doc, id, html, frame);
    else readAgain(frame);
  });
}

/** What was told of an older page can still be made in the latest one when it is a step. Markup would undo what others did. */
function landIn(
  doc: Document,
  { collab }: Partial<FrameReportStamp>,
  isStep: boolean,
  frame: FrameSide,
  change: () => void,
): boolean {
  const land = () => noting(doc, frame, change);
  if (frame.sequence.noteReport(collab) !== 'stale') return land();
  if (isStep) return !!frame.showing?.(land);
  // It may have been the answer that an unplaced edit is waiting for.
  if (frame.unplaced.size) readAgain(frame);
  return false;
}

const log = createLogger('page-copy');

/** A frame that never answers is asked again after this long. */
const ANSWER_MS = 2000;

/** Runs the change and tells whoever shows the copy when there was one. */
function noting(doc: Document, frame: FrameSide, change: () => void): boolean {
  const before = editionOf(doc);
  change();
  const hasLanded = frame.landed?.edition === editionOf(doc);
  frame.unseen?.putBack(doc, frame.sequence.seen);
  if (hasLanded) frame.landed!.edition = editionOf(doc);
  if (editionOf(doc) === before) return false;
  noteSourceDocChanged();
  return true;
}

/** False when the copy has no place for it. */
function applyAny(doc: Document, op: EditOp, frame: FrameSide): boolean {
  if (op.type === 'sheetCells') return applySheetCellOps(doc, op).ok;
  if (op.type === 'elementDelete') return takeOut(doc, op);
  if (op.type === 'elementInsert') return putIn(doc, op);
  if (holdsMoved(doc, op)) return false;
  if ('newOuterHTML' in op && frame.isScriptOwnedEdit?.(op.newOuterHTML)) return true;
  const written = withoutDrawn(doc, op);
  if (!written) return false;
  const { applied } = applyOp(doc, written);
  const markup = liveMarkupIn(op);
  frame.landed = applied && markup !== undefined ? { markup, doc, edition: editionOf(doc) } : undefined;
  // The styles of a document's theme and of its cover follow the marks on its root.
  if (applied && op.type === 'attributeChange' && op.attribute === DOC_THEME_ATTR)
    applyDocTheme(doc, op.newValue);
  if (applied && op.type === 'attributeChange' && op.attribute.startsWith(DOC_COVER_ATTR)) followDocCover(doc);
  return applied;
}

/** A script has put something into the element that the file has elsewhere. */
function holdsMoved(doc: Document, op: EditOp): boolean {
  const before = 'shownBefore' in op && op.shownBefore;
  const el = before ? soleHolder(doc, op.elementId ?? '') : null;
  if (!before || !el) return false;
  const isElsewhere = (id: string) => {
    const holder = soleHolder(doc, id);
    return holder !== null && !el.contains(holder);
  };
  return [...idsIn(inertTemplate(before).content)].some(isElsewhere);
}

function liveMarkupIn(op: EditOp): string | undefined {
  if ('newOuterHTML' in op) return op.newOuterHTML;
  return 'newInnerHTML' in op ? op.newInnerHTML : undefined;
}

/** The operation as it would be if no script had drawn in the element; null where nobody can tell. */
function withoutDrawn(doc: Document, op: EditOp): EditOp | null {
  if (!('shownBefore' in op) || !op.shownBefore) return op;
  const el = soleHolder(doc, op.elementId ?? '');
  if (!el) return op;
  const authored = markupOf(el);
  const [start, end] = 'newOuterHTML' in op ? ['', ''] : tagsOf(el);
  const [shown, now] = [op.shownBefore, liveMarkupIn(op)].map((markup) => `${start}${markup}${end}`);
  const newOuterHTML = authoredBack(doc, authored, shown!, now!) ?? authoredMarkup(doc, el, op, op.shownBefore);
  if (newOuterHTML === null || mixesUp(el, op.shownBefore, newOuterHTML)) return null;
  noteStep(doc, op.elementId!, now!, { shown: shown!, authored, made: newOuterHTML });
  return 'newOuterHTML' in op ? { ...op, newOuterHTML } : { ...replacing(op), newOuterHTML };
}

function authoredMarkup(
  doc: Document,
  el: Element,
  op: Extract<EditOp, { shownBefore?: string }>,
  before: string,
): string | null {
  if ('newOuterHTML' in op) return authoredAfter(markupOf(el), before, op.newOuterHTML);
  if (op.type === 'elementReorder') {
    const known = (id: string) => soleHolder(doc, id) ?? lastTakenOut(doc, id);
    const moved = authoredReorder(el, before, op.newInnerHTML, known);
    if (moved) return markupOf(moved);
  }
  const [start, end] = tagsOf(el);
  return authoredAfter(markupOf(el), start + before + end, start + op.newInnerHTML + end);
}

function tagsOf(el: Element): string[] {
  return markupOf(el.cloneNode(false) as Element).split(/(?=<\/[^>]*>$)/);
}

/** Whether something would come along that a script had drawn there before, or go that it had taken away. */
function mixesUp(el: Element, before: string, now: string): boolean {
  const [known, shown, left] = [markupOf(el), before, now].map((markup) =>
    idsIn(inertTemplate(markup).content),
  );
  const isMixedUp = (id: string) => known!.has(id) !== left!.has(id) && known!.has(id) !== shown!.has(id);
  return [...known!, ...left!].some(isMixedUp);
}

function replacing({ elementId, timestamp }: EditOp) {
  return { type: 'elementReplace' as const, elementId: elementId!, timestamp };
}

/** Most operations are followed by a report of the same element, which says nothing new. */
function holdsLanded(doc: Document, outerHTML: string, { landed }: FrameSide): boolean {
  if (landed?.doc !== doc || landed.edition !== editionOf(doc)) return false;
  return outerHTML === landed.markup || outerHTML.replace(/<\/[^>]*>$/, '').endsWith(`>${landed.markup}`);
}

function takeOut(doc: Document, { elementId, childIndex, deletedOuterHTML }: ElementDeleteOp): boolean {
  const parent = soleHolder(doc, elementId ?? '');
  const child = parent && authoredChildren(parent)[childIndex];
  const id = idFromOuterHTML(deletedOuterHTML);
  if (id && !holdersOf(doc, id).length) return true;
  if (id && removeOne(doc, id, deletedOuterHTML) === 'changed') return true;
  // Without an id of its own, the child is known by its place.
  if (!child || elementIdOf(child) !== id || child.localName !== oneElement(doc, deletedOuterHTML)?.localName) {
    return false;
  }
  beforeChange(doc);
  child.remove();
  return true;
}

function putIn(doc: Document, op: ElementInsertOp): boolean {
  const { elementId, insertedOuterHTML } = op;
  const before = lineBefore(doc, op);
  const parent = before?.parentElement ?? soleHolder(doc, elementId ?? '');
  const el = parent && oneElement(doc, insertedOuterHTML);
  if (!el) return false;
  const childIndex = before ? authoredChildren(parent).indexOf(before) + 1 : indexIn(parent, op);
  const id = elementIdOf(el);
  if (id && holdersOf(doc, id).length) {
    // Either it has arrived before, or the live page has two elements with one id: then only the whole page helps.
    return soleHolder(doc, id) === authoredChildren(parent)[childIndex] && soleHolder(doc, id)!.isEqualNode(el);
  }
  beforeChange(doc);
  // Where scripts draw, one that comes back as it went is the author's again, without what they had drawn in it.
  const isAsRemoved = id && op.afterIds && shownAsRemoved(doc, id) === insertedOuterHTML;
  // What was taken out a moment ago goes back to the very place, between the same line breaks.
  if (id && restoreOne(doc, id) === 'changed') {
    const restored = soleHolder(doc, id)!;
    const back = isAsRemoved ? restored : becomeLike(restored, el);
    if (authoredChildren(parent)[childIndex] === back) return true;
    back.remove();
    parent.insertBefore(back, authoredChildren(parent)[childIndex] ?? null);
    return true;
  }
  parent.insertBefore(el, authoredChildren(parent)[childIndex] ?? null);
  return true;
}

/**
 * A script has put the line before it somewhere else, or something of its own around that: the new one stands behind it in the file, too. So
 * whoever parts a line takes no words out of it.
 */
function lineBefore(doc: Document, { elementId, afterIds }: ElementInsertOp): Element | null {
  const id = afterIds?.find((each) => each && holdersOf(doc, each).length > 0);
  const line = id ? soleHolder(doc, id) : null;
  return line?.parentElement && elementIdOf(line.parentElement) !== elementId ? line : null;
}

/** The place that the child has without what scripts have drawn before it. */
function indexIn(parent: Element, { afterIds, childIndex }: ElementInsertOp): number {
  if (!afterIds) return childIndex;
  const children = authoredChildren(parent).map(elementIdOf);
  const known = afterIds.findIndex((id) => id && children.includes(id));
  const nearer = known === -1 ? afterIds : afterIds.slice(0, known);
  return children.indexOf(afterIds[known] ?? '') + 1 + nearer.filter((id) => !id).length;
}

function landElement(doc: Document, id: string, outerHTML: string, frame: FrameSide, isWritten = false): void {
  if (!isWritten && (frame.isScriptOwnedEdit?.(outerHTML) || holdsLanded(doc, outerHTML, frame))) return;
  if (!applyElementReplace(doc, null, () => doc, id, outerHTML).applied) ask(frame, id);
}

/** The same changes make the same page. Until the copy can make them, it takes over what the frame has. */
function landScenes(doc: Document, ops: readonly MotionOp[], frame: FrameSide): void {
  beforeChange(doc);
  if (applyScenes?.(doc, ops).ok) return;
  ask(frame, undefined);
  void prepareForScenes();
}

/** Whoever is about to change an explainer sees to it that the copy follows from the first change on. */
export async function prepareForScenes(): Promise<void> {
  try {
    applyScenes ??= (await import('#shared/motion/dom/apply-operations.ts')).applyMotionOps;
  } catch {
    log.warn('[land] scene changes aren’t here yet');
  }
}

/** Whoever shows the colours that a deck can take sees to it first that the copy follows: no frame tells of any before that. */
export function followColours(land: typeof landColours): void {
  turnColours = land;
}

/** Comes with the colours to choose from. */
let turnColours: typeof landColours | null = null;

/** Fetched for the first explainer that is changed. */
let applyScenes: typeof applyMotionOps | null = null;

/** Asks the frame what an edit of an unknown element meant, once for all that are waiting. */
function ask(frame: FrameSide, id: string | undefined): void {
  const isAsked = frame.unplaced.size > 0 && Date.now() - (frame.askedAt ?? 0) < ANSWER_MS;
  frame.unplaced.add(id ?? '');
  if (!isAsked) readAgain(frame);
}

function readAgain(frame: FrameSide): void {
  frame.askedAt = Date.now();
  frame.readPage();
}

/** Places the edits that are waiting by the frame's whole page. */
function placeFrom(doc: Document, html: string, frame: FrameSide): void {
  const waiting = [...frame.unplaced];
  frame.unplaced.clear();
  const live = parsePage(html);
  const edited = waiting.flatMap((id) => elementsHolding(live, id)[0]?.closest(PLAY_OBJECT) ?? []);
  const played = playedBeside(doc, edited.map(elementIdOf));
  const areAllPlaced = waiting.every((id) => {
    const el = elementsHolding(live, id)[0];
    return el ? applyElementReplace(doc, html, () => live, id, markupOf(el)).applied : id !== '';
  });
  releaseParsedDocument(live);
  if (!areAllPlaced) landBody(doc, html, frame);
  restorePlayObjects(doc, played);
}

const PLAY_OBJECT = '[data-lx-stage]';

/** The live page also shows how far the person has come in its games and quizzes: that is nobody's edit. */
function playedBeside(doc: Document, edited: readonly (string | null)[]): [string, Element][] {
  return [...doc.querySelectorAll(PLAY_OBJECT)].flatMap((el): [string, Element][] => {
    const id = elementIdOf(el);
    return id && !edited.includes(id) ? [[id, el.cloneNode(true) as Element]] : [];
  });
}

/** Takes over what differs in the frame's whole page. */
function landBody(doc: Document, html: string, frame: FrameSide, isWritten = false): void {
  const live = parsePage(html);
  if (reconcileBodyChildrenFrom(doc, live).applied) {
    const ours = keyedChildren(doc.body)!;
    for (const [id, next] of keyedChildren(live.body)!) {
      const child = ours.get(id);
      if (
        child &&
        saysSomethingElse(child, next) &&
        (isWritten || !frame.isScriptOwnedEdit?.(markupOf(next)))
      ) {
        beforeChange(doc);
        becomeLike(child, next);
      }
    }
  } else {
    log.info('[land] taking the whole body:', describePayloadShape(html));
    beforeChange(doc);
    holdLike(doc.body, live.body);
  }
  releaseParsedDocument(live);
}

function saysSomethingElse(child: Element, next: Element): boolean {
  return !child.isEqualNode(next) && authoredSignature(child) !== authoredSignature(next);
}
