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
import { becomeLike, holdLike } from '#shared/page/dom/become-like.ts';
import type { OtherPage } from '#shared/page/dom/carried-change.ts';
import type { carryOperation } from '#shared/page/dom/carried-operation.ts';
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import { markupOf, oneElement } from '#shared/page/dom/one-element.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import type { EditOp, ElementDeleteOp, ElementInsertOp } from '#shared/page/edit-operation.ts';
import { loadWhenOnline } from '../core/host/lazy-named.ts';
import { createLogger } from '../core/log/logger.ts';
import type { FrameDocSeq } from '../editor/frame/document-sequence.ts';
import { applyOp } from './apply-operation.ts';
import { authoredSignature } from './authored-signature.ts';
import { editionOf } from './copy-watch.ts';
import type { landColours } from './deck-recolour.ts';
import { holdersOf, soleHolder } from './id-index.ts';
import { restorePlayObjects } from './play-objects.ts';
import { describePayloadShape, keyedChildren, reconcileBodyChildrenFrom } from './reconcile-body.ts';
import { applyElementReplace, idFromOuterHTML } from './replace-element.ts';
import { applySheetCellOps } from './sheet-cells.ts';
import { noteSourceDocChanged, type SourceDocument } from './source-document.ts';
import { beforeChange } from './source-text.ts';
import { removeOne, restoreOne } from './structure-steps.ts';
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
  /** What somebody has taken out where scripts draw: by an undo it comes back as it was. */
  left?: OtherPage['left'];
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

/**
 * What an operation with `shownBefore` needs to land. Most pages have no scripts that draw, and open without it. Settles when it has come;
 * undefined when nothing is on its way.
 */
export function loadForDrawn(isNeeded: boolean): Promise<void> | undefined {
  if (isNeeded && !carry) loading ??= loadCarrying();
  return loading;
}

/** Answers whether the copy has changed. */
export function landOperation(
  copy: SourceDocument,
  op: EditOp & Partial<FrameReportStamp>,
  frame: FrameSide,
): boolean {
  const isOfDocument = op.type === 'attributeChange' && /^data-lx-doc-/.test(op.attribute);
  showUnseen(copy.doc, op, 'newOuterHTML' in op ? op.newOuterHTML : '', frame);
  return landIn(copy.doc, op, isOfDocument, frame, () => {
    if (isTypedInDrawn(copy.doc, op)) frame.typedInDrawn?.();
    if (applyAny(copy.doc, op, frame) || op.sparesDrawn) return;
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
  const { elements, attributeOps, html, machine, selector } = report;
  const tellsStep = !html && !elements && !report.cellOps && attributeOps?.length !== 0;
  const told = html ?? (elements ?? []).map(({ outerHTML }) => outerHTML).join('');
  showUnseen(copy.doc, report, told, frame);
  return landIn(copy.doc, report, tellsStep, frame, () => {
    for (const { elementId, outerHTML } of elements ?? []) landElement(copy.doc, elementId, outerHTML, frame);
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
      if (frame.unplaced.size) placeFrom(copy.doc, html, frame);
      // On its own, the runtime reports a whole page only for the ids that it gave.
      else if (!machine) landBody(copy.doc, html, frame);
      return;
    }
    const id = idFromOuterHTML(html);
    if (id) landElement(copy.doc, id, html, frame);
    else readAgain(frame);
  });
}

/**
 * The person has deleted or merged cells, and hasn't seen yet what others have written there: that must not go along. The frame gets the
 * page with it, and so this report tells of an older one; what the person has done comes again, beside those words.
 */
function showUnseen(
  doc: Document,
  { collab }: Partial<FrameReportStamp>,
  markup: string,
  { sequence, unseen, showing }: FrameSide,
): void {
  // The frame is getting another page already.
  if (!showing || !unseen || typeof collab?.seen !== 'number' || collab.seen < sequence.page) return;
  unseen.forget(collab.seen);
  if (!unseen.areMissingIn(markup)) return;
  const putIn = unseen.takeOut(doc);
  showing(() => {
    putIn();
    return true;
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
  if ('newOuterHTML' in op && frame.isScriptOwnedEdit?.(op.newOuterHTML)) return true;
  const isDrawnIn = 'shownBefore' in op && op.shownBefore !== undefined;
  const applied = isDrawnIn ? carried(doc, op, frame) : applyOp(doc, op).applied;
  const markup = liveMarkupIn(op);
  frame.landed = applied && markup !== undefined ? { markup, doc, edition: editionOf(doc) } : undefined;
  // The styles of a document's theme and of its cover follow the marks on its root.
  if (applied && op.type === 'attributeChange' && op.attribute === DOC_THEME_ATTR)
    applyDocTheme(doc, op.newValue);
  if (applied && op.type === 'attributeChange' && op.attribute.startsWith(DOC_COVER_ATTR)) followDocCover(doc);
  return applied;
}

/** Where scripts draw, only what the person has changed is made in the copy. */
function carried(doc: Document, op: EditOp, frame: FrameSide): boolean {
  // A drawing in the file does less harm than a word that isn't there.
  if (!carry) return applyOp(doc, op).applied;
  beforeChange(doc);
  frame.left ??= new Map();
  return Boolean(carry(op, doc, (id) => soleHolder(doc, id), frame.left));
}

async function loadCarrying(): Promise<void> {
  try {
    const carried = await loadWhenOnline(() => import('#shared/page/dom/carried-operation.ts'));
    carry = carried?.carryOperation ?? null;
  } catch (error) {
    // The next change asks for it again.
    log.warn('[land] what takes in changes beside drawings isn’t here', (error as Error).message);
  } finally {
    loading = undefined;
  }
}

let carry: typeof carryOperation | null = null;
let loading: Promise<void> | undefined;

function liveMarkupIn(op: EditOp): string | undefined {
  if ('newOuterHTML' in op) return op.newOuterHTML;
  return 'newInnerHTML' in op ? op.newInnerHTML : undefined;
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
  if (id && removeOne(doc, id) === 'changed') return true;
  // Without an id of its own, the child is known by its place.
  if (!child || elementIdOf(child) !== id || child.localName !== oneElement(doc, deletedOuterHTML)?.localName) {
    return false;
  }
  beforeChange(doc);
  child.remove();
  return true;
}

function putIn(doc: Document, { elementId, childIndex, insertedOuterHTML }: ElementInsertOp): boolean {
  const parent = soleHolder(doc, elementId ?? '');
  const el = parent && oneElement(doc, insertedOuterHTML);
  if (!el) return false;
  const id = elementIdOf(el);
  if (id && holdersOf(doc, id).length) {
    // Either it has arrived before, or the live page has two elements with one id: then only the whole page helps.
    return soleHolder(doc, id) === authoredChildren(parent)[childIndex] && soleHolder(doc, id)!.isEqualNode(el);
  }
  beforeChange(doc);
  // What was taken out a moment ago goes back to the very place, between the same line breaks.
  if (id && restoreOne(doc, id) === 'changed') {
    const back = becomeLike(soleHolder(doc, id)!, el);
    if (authoredChildren(parent)[childIndex] === back) return true;
    back.remove();
    parent.insertBefore(back, authoredChildren(parent)[childIndex] ?? null);
    return true;
  }
  parent.insertBefore(el, authoredChildren(parent)[childIndex] ?? null);
  return true;
}

function landElement(doc: Document, id: string, outerHTML: string, frame: FrameSide): void {
  if (frame.isScriptOwnedEdit?.(outerHTML) || holdsLanded(doc, outerHTML, frame)) return;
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
function landBody(doc: Document, html: string, frame: FrameSide): void {
  const live = parsePage(html);
  if (reconcileBodyChildrenFrom(doc, live).applied) {
    const ours = keyedChildren(doc.body)!;
    for (const [id, next] of keyedChildren(live.body)!) {
      const child = ours.get(id);
      if (child && saysSomethingElse(child, next) && !frame.isScriptOwnedEdit?.(markupOf(next))) {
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
