// A collaborator changes the open page: the shell's copy, the open file and the frame follow, each only when there is
// something new for it.
import type { EditOp } from '#shared/page/edit-operation.ts';
import { type KeptLetters, keptInSpelling, type Versions } from '#shared/text/kept-letters.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { editorFrame } from '../../../editor/frame/frame-target.ts';
import { authoredBodySignature } from '../../../page-copy/authored-signature.ts';
import { patchFromText } from '../../../page-copy/patch-from-text.ts';
import { createRemoteSheetCells } from '../../../page-copy/remote-sheet-cells.ts';
import { isTableOtherwise } from '../../../page-copy/sheet-cells.ts';
import { construct, noteSourceDocChanged, type SourceDocument } from '../../../page-copy/source-document.ts';
import { holdsAllIds, writtenAnew } from '../../../page-copy/write-page.ts';
import { changedSinceOpening, mayEdit, openFile, showSavedState } from '../open-file.ts';
import { tellArrival } from './arrivals.ts';
import { type CopiedPage, livePageCopy, showInFrame } from './page-copy.ts';

/** A collaborator's edit, or the new text of a whole file. */
export type RemoteOperation = EditOp | { type: 'fileUpdate'; filePath: string; content: string };

const log = createLogger('collab');
/** What others have typed into sheets and this window shows ahead of the page's text. */
export const cellsAhead = createRemoteSheetCells();

/**
 * The page as the shared document now holds it. `fromReconcile`: the text comes from bringing the room's state and
 * this window's copy together, so it is as good as saved. `kept`: the letters that are still there of what it had.
 */
export function onRemoteContentChange(
  html: string,
  fromReconcile = false,
  kept?: readonly KeptLetters[],
  isFromFile = false,
): void {
  const page = livePageCopy();
  const shown = page?.text() ?? '';
  const areCellsInPlace = !fromReconcile && cellsAhead.alreadyShown(html);
  if (fromReconcile) cellsAhead.reset();
  if (log.isEnabled('debug')) {
    log.debug('[remote-content] room text arrived', {
      length: html.length,
      shown: shown.length,
      isSame: html === shown,
      fromReconcile,
    });
  }
  if (!page) return;
  const before = page.copy.source.current;
  const mayPatch = before !== null && html !== shown && !areCellsInPlace;
  // To read a long page again for each letter would hold up whoever writes in it.
  const anew = mayPatch && !holdsAllIds(before, shown) ? writtenAnew(before) : undefined;
  const patch = mayPatch ? patchFromText(before, shown, html) : 'untouched';
  if (html !== shown) takeText(page, html, areCellsInPlace || patch === 'patched');
  if (!fromReconcile) tellArrival(shown, html);
  if (fromReconcile) page.savedEdition = page.edition;
  showSavedState(page);
  const readsTheSame = () => patch === 'untouched' && readTheSame(before, page.copy.source.current);
  if (!fromReconcile && readsTheSame()) return;
  if (areCellsInPlace) {
    if (log.isEnabled('debug')) {
      log.debug('[remote-content] collaborator cells already in place — no body swap');
    }
    return;
  }
  const file = openFile.get();
  if (file && !mayEdit(file) && !(fromReconcile && readsTheSame())) changedSinceOpening.set(file.opening);
  const source = page.copy.source.current;
  const areAllNamed = patch === 'patched' && source && holdsAllIds(source, html);
  showInFrame(page, areAllNamed ? html : undefined, shown, {
    kept: kept && ((versions, spelled) => keptIn(kept, versions, spelled)),
    isFromFile,
    anew: patch === 'patched' ? anew : undefined,
  });
}

/** Cells can be shown ahead of the page's text, and nobody needs to know of thousands of words that were corrected. */
function keptIn(
  kept: readonly KeptLetters[],
  versions: Versions,
  spelled?: Versions,
): readonly KeptLetters[] | undefined {
  const [before, now] = versions;
  const isThere = ({ was, is, length }: KeptLetters) =>
    before.slice(was, was + length) === now.slice(is, is + length);
  if (kept.length >= MOST_KEPT || !kept.every(isThere)) return undefined;
  return spelled ? keptInSpelling(kept, versions, spelled) : kept;
}

const MOST_KEPT = 1000;

export function onRemoteOperation(op: RemoteOperation): void {
  const page = livePageCopy();
  if (op.type === 'fileUpdate') {
    if (!page || op.filePath !== page.filePath || op.content === page.text()) return;
    takeText(page, op.content, false);
    openFile.update((file) => file && { ...file, content: op.content });
    return;
  }
  // They would stand beside their column. The page's text brings them a moment later.
  const there = page?.copy.source.current?.doc;
  if (op.type === 'sheetCells' && there && isTableOtherwise(there, op)) return;
  const meta = op.type === 'sheetCells' ? page?.frame.sequence.nextCells() : undefined;
  if (op.type === 'sheetCells' && page && meta) {
    const copy = page.copy.source.current?.doc ?? null;
    const apply = () => cellsAhead.noteOp(op, copy, () => page.text());
    try {
      // A page that is only read reports nothing.
      const file = openFile.get();
      if (copy && file && mayEdit(file)) page.frame.unseen?.note(copy, op, meta.seq, apply);
      else apply();
    } catch (error) {
      cellsAhead.reset();
      log.warn(
        "[remote-cells] could not apply a collaborator's cells to the source document",
        String(error).slice(0, 120),
      );
    }
  }
  editorFrame()?.send('apply-remote-operation', op, ...(meta ? [meta] : []));
}

/** Most changes are changes of words, which are quickly compared. */
function readTheSame(one: SourceDocument | null, other: SourceDocument | null): boolean {
  if (one === other) return true;
  const [words, otherWords] = [one, other].map((source) => source?.doc.body.textContent.replace(/\s+/g, ''));
  return words === otherWords && remoteContentSig(one) === remoteContentSig(other);
}

/** What a reader of the page would notice: its head, and its body without the editor's marks. */
function remoteContentSig(source: SourceDocument | null): string {
  return source ? source.doc.head.innerHTML + authoredBodySignature(source.doc.body) : '';
}

function takeText(page: CopiedPage, html: string, isInCopy: boolean): void {
  const { copy } = page;
  if (!isInCopy) {
    try {
      copy.source.current = html ? construct(html) : null;
    } catch (error) {
      copy.source.current = null;
      copy.baseline.current = html;
      log.warn('[source-doc] remote merge: could not rebuild the shadow document', String(error).slice(0, 120));
    }
  }
  noteSourceDocChanged();
}
