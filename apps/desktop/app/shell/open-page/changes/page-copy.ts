// The shell's copy of the open page: every edit of the frame goes into it, and whatever is saved is written from it.

import type { TypedCell } from '#shared/frame/typed-cell.ts';
import { isProgramType } from '#shared/page/source-marks.ts';
import type { KeptLetters, Versions } from '#shared/text/kept-letters.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { loadAhead } from '../../../core/boot/deploy-resilience.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { FrameDocSeq } from '../../../editor/frame/document-sequence.ts';
import {
  editorFrame,
  type FrameTarget,
  sendToFrame,
  toEditorFrame,
} from '../../../editor/frame/frame-target.ts';
import { createRemoteBodyFallback } from '../../../editor/frame/remote-body-fallback.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { typedBeside } from '../../../editor/reports/typed-beside.ts';
import { holdWriting } from '../../../editor/reports/writing-flush.ts';
import { reconcileEnsuredBoot, tellsOfForms } from '../../../page-copy/ensured-boot.ts';
import {
  type FrameSide,
  landContentReport,
  landOperation,
  loadForDrawn,
} from '../../../page-copy/land-frame-report.ts';
import {
  adoptServerBytes,
  construct,
  noteSourceDocChanged,
  type PageCopyRefs,
  type SourceDocument,
} from '../../../page-copy/source-document.ts';
import { putTypedBeside } from '../../../page-copy/typed-beside.ts';
import { putTypedCell } from '../../../page-copy/typed-cell.ts';
import { UnseenCells } from '../../../page-copy/unseen-cells.ts';
import { pageText, writtenAnew } from '../../../page-copy/write-page.ts';
import { type LivePage, livePage, type SavedText } from '../live-page.ts';
import { type OpenFile, showSavedState } from '../open-file.ts';
import { draftSoon, pageEdited, pageEditedLate } from '../saving/autosave.ts';
import { isScriptOwnedEdit } from './authored-markup.ts';
import type { MergedPage } from './merged-page.ts';

export interface CopiedPage extends LivePage {
  copy: PageCopyRefs;
  /** The file's text when the page was opened. */
  opened: SavedText;
  /** What passes between the copy and the page's frame. */
  frame: FrameSide;
  /** What is being typed into a cell there. */
  typed: TypedCell | null;
}

/** What a person types is theirs, also where a script of the page writes at other times. */
let isTyping = false;

/** The open page with its copy; null when none is open. */
export function livePageCopy(): CopiedPage | null {
  return livePage() as CopiedPage | null;
}

/** A new opening of a page, with the file's text as its copy. */
export function openPageCopy(file: OpenFile, revision: string | null): CopiedPage {
  const copy: PageCopyRefs = {
    baseline: { current: '' },
    reloadPrompted: { current: null },
    source: { current: null },
  };
  adoptServerBytes(copy, file.content, 'open');
  void loadForDrawn(OWN_SCRIPT.test(file.content));
  let isToldOfDrawn = false;
  /** What both have made of the page, until it is taken. */
  let merged: MergedPage | null = null;
  const page: CopiedPage = {
    filePath: file.filePath,
    effectiveRole: file.effectiveRole,
    edition: 0,
    savedEdition: 0,
    saved: { text: file.content, revision },
    opened: { text: file.content, revision },
    copy,
    frame: {
      sequence: new FrameDocSeq(),
      unplaced: new Set(),
      unseen: new UnseenCells(),
      readPage() {
        const source = copy.source.current;
        const isDrawn = [...(source?.doc.scripts ?? [])].some(({ type }) => isProgramType(type));
        if (!isDrawn) return toEditorFrame('page:read');
        toEditorFrame('page:read', [...page.frame.unplaced]);
        page.frame.unplaced.clear();
      },
      showing(change) {
        const before = page.text();
        if (!change()) return false;
        showInFrame(page, undefined, before);
        return true;
      },
      typedInDrawn() {
        if (!isToldOfDrawn) showToast(t('editor.drawnByScript'));
        isToldOfDrawn = true;
      },
      isScriptOwnedEdit: (html) => !isTyping && isScriptOwnedEdit(copy.source.current, html),
    },
    typed: null,
    text: () => (copy.source.current ? textOf(copy.source.current) : copy.baseline.current),
    textWithTyped() {
      const source = copy.source.current;
      const takeOut = source && putTyped(page, source.doc);
      if (!takeOut) return null;
      const text = textOf(source);
      takeOut();
      return text;
    },
    // What was typed into a page that was left has become a part of it.
    isBeingTypedIn: () => livePage() === page && (page.typed !== null || typedBeside.get() !== null),
    takeTyped() {
      const source = copy.source.current;
      if (!source || !putTyped(page, source.doc)) return;
      page.typed = null;
      typedBeside.set(null);
      noteSourceDocChanged();
      pageEdited(page);
    },
    async merging() {
      const { mergingOf } = await import('./merged-page.ts');
      const mergedPage = await mergingOf(page.text());
      return (base, theirs, otherwise) => {
        const mine = copy.source.current;
        merged = mine && mergedPage(mine, base, theirs, otherwise);
        return merged?.text ?? null;
      };
    },
    take(text, why) {
      const source = livePage() === page ? copy.source.current : null;
      const [before, anew] = source ? [page.text(), writtenAnew(source)] : [];
      adoptServerBytes(copy, text, why, merged?.text === text ? merged.source : undefined);
      merged = null;
      if (livePage() === page) showInFrame(page, undefined, before, { anew });
    },
    continueFrom(text) {
      page.keepsReplaced = true;
      page.take(text, 'draft');
      pageEdited(page);
    },
  };
  return page;
}

/** Takes the frame's edits into the open page's copy, until the function that it answers is called. */
export function installPageEdits(): () => void {
  const land = (report: object, change: (source: SourceDocument, frame: FrameSide) => boolean) => {
    const page = livePageCopy();
    if (!page) return;
    const take = () => {
      // An empty file has no copy until someone writes in it.
      page.copy.source.current ??= construct(EMPTY_PAGE);
      if (!change(page.copy.source.current, page.frame)) return;
      if (tellsOfForms(report)) reconcileEnsuredBoot(page.copy.source.current.doc);
      pageEditedLate(page);
    };
    const coming = loadForDrawn('shownBefore' in report);
    // What follows may stand on it, and waits, too.
    if (coming) void coming.then(take);
    else take();
  };
  const noteTyped = () => {
    const page = livePageCopy();
    if (page) showSavedState(page);
    draftSoon();
  };
  const ends = [
    // Whoever leaves the page waits for that.
    holdWriting(() => loadForDrawn(false)),
    onFrameReport('operation', (op) =>
      land(op, (source, frame) => {
        isTyping = op.type === 'textEdit';
        const hasLanded = landOperation(source, op, frame);
        isTyping = false;
        return hasLanded;
      }),
    ),
    onFrameReport('content-changed', (report) =>
      land(report, (source, frame) => landContentReport(source, report, frame)),
    ),
    onFrameReport('sheet:typed', (typed) => {
      const page = livePageCopy();
      if (!page) return;
      page.typed = typed;
      noteTyped();
    }),
    typedBeside.subscribe(noteTyped),
    onFrameReport('frame:took-cells', ({ seen }) => livePageCopy()?.frame.unseen?.forget(seen)),
    onFrameReport('frame:ready', (standing) => {
      const [page, target] = [livePageCopy(), editorFrame()];
      // Known only by its first edit, the frame would count as having seen all that was sent until then.
      page?.frame.sequence.noteReport(standing);
      if (!page || !target) return;
      // Its page has loaded again: the cell that somebody typed into is open no more.
      page.takeTyped();
      // Also for who has no connection by the time that they need it.
      void loadAhead(page.merging);
      const hasMissed = missedWhileLoading.delete(target);
      const { text, revision } = page.opened;
      // The file was read for each of them, and others may have written in between. Told as this person's, their words would come twice.
      const isOther = !!revision && !!standing.revision && standing.revision !== revision;
      // What its scripts drew there, it knows by the text before.
      const before = isOther && !standing.isDrawn ? undefined : text;
      if (isOther || page.text() !== text) showInFrame(page, undefined, before);
      else if (hasMissed) showInFrame(page);
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** The page is previewed now. What others change meanwhile, its editing frame hears when the person comes back. */
export function leaveFrameAside(frame: FrameTarget): void {
  const page = livePageCopy();
  if (page) leftWith.set(frame, page.text());
}

export function bringFrameUpToDate(frame: FrameTarget): void {
  const [page, before] = [livePageCopy(), leftWith.get(frame)];
  if (page && before !== undefined && page.text() !== before) showInFrame(page, undefined, before);
}

interface KnownBefore {
  /** Tells which letters of the text before are still there, in the two as they stand or as they are `spelled`. */
  kept?: ((versions: Versions, spelled?: Versions) => readonly KeptLetters[] | undefined) | undefined;
  /** The whole copy as browsers would have written it then. */
  anew?: string | undefined;
  /** The text has come from the page's file. */
  isFromFile?: boolean;
}

/**
 * The frame swaps its page around what is being typed there. It needs the ids to find its way: `written` is a text
 * of the copy that is known to hold them all. `before` is the text that the copy had before, where that is known.
 */
export function showInFrame(
  page: CopiedPage,
  written?: string,
  before?: string,
  { kept, anew, isFromFile }: KnownBefore = {},
): void {
  const target = editorFrame();
  if (!target) return;
  const { copy, frame } = page;
  const source = copy.source.current;
  const html = written ?? (source ? writtenAnew(source) : '');
  const meta = frame.sequence.next();
  if (isFromFile) meta.isFromFile = true;
  // By this the frame tells what others changed from what the person did, and from what a script has drawn.
  if (before !== undefined && source) {
    const was = written ? before : (anew ?? writtenAnew(construct(before)));
    meta.toBefore = computeMinimalEdit(html, was) ?? { index: 0, deleteCount: 0, insert: '' };
    const letters = kept?.([before, written ?? page.text()], written ? undefined : [was, html]);
    if (letters) meta.kept = letters;
  }
  if (target.isReady) sendToFrame(target, 'set-content', html, meta);
  else missedWhileLoading.add(target);
  fallback.schedule(target, html, meta.seq);
}

/** Puts what isn't done with into its copy. Answers how to take it out again; null while there is no such thing. */
function putTyped(page: CopiedPage, doc: Document): (() => void) | null {
  if (!page.isBeingTypedIn()) return null;
  const beside = typedBeside.get();
  const fromCell = page.typed && putTypedCell(doc, page.typed);
  const fromBeside = beside && putTypedBeside(doc, beside);
  if (!fromCell && !fromBeside) return null;
  return () => {
    fromBeside?.();
    fromCell?.();
  };
}

/** The program's own have such an address, and draw nothing that is written in. */
const OWN_SCRIPT = /<script\b(?![^>]*\ssrc="\/static\/)/i;

const EMPTY_PAGE = '<!doctype html>\n<html>\n<head>\n<meta charset="utf-8">\n</head>\n<body></body>\n</html>\n';

const log = createLogger('page-copy');
const fallback = createRemoteBodyFallback();
/** The text that the page had when its editing frame was left. */
const leftWith = new WeakMap<FrameTarget, string>();
/** Frames that load a file which may be older than the copy. */
const missedWhileLoading = new WeakSet<FrameTarget>();

/** The author's spelling is worth much, but never the words. */
function textOf(source: SourceDocument): string {
  try {
    return pageText(source);
  } catch (error) {
    log.error('[page-copy] could not keep the page’s spelling', String(error).slice(0, 120));
    return writtenAnew(source);
  }
}
