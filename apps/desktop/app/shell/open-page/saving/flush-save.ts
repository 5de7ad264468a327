// Writes what is unsaved now, for whoever is about to leave the open page or to read saved files. Pages that were left
// before their words were in their file are written, too.
import { saveTexts } from '../../../drive/viewer/text/open-texts.ts';
import { editorFrame, toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { isUnsaved, type LivePage, livePage, pagesIn, pagesLeft } from '../live-page.ts';
import { cancelAutosave } from './autosave.ts';
import { isSettledElsewhere } from './keep-draft.ts';
import { LAST_WORDS_TAKE_MS } from './last-words.ts';
import { kickRetryQueue } from './retry-save.ts';
import { noteResult } from './run-save.ts';
import { writePage } from './write-page.ts';

export interface FlushOptions {
  /**
   * The file or folder that has to be saved: the answer is about all pages and texts in it, open or left, and about no other.
   * Without it, the answer is about the open page.
   */
  of?: string;
  /** The answer is about every page, open or left: this window is about to forget them. */
  all?: boolean;
  /** Don't ask the frame for the typing that it still holds. */
  readNow?: boolean;
  /** The open page's frame is about to go, and with it what it hasn't handed over. */
  frameGoes?: boolean;
  /** The person has only looked away: what they are typing into a cell is theirs until they are done with it. */
  isAway?: boolean;
  /** Called once, as soon as the page may be left: all that it holds is in hand. */
  afterRead?: () => void;
}

/** True when nothing is left unsaved of what was asked about. What could not be written is a draft. */
export async function flushPendingSave(options: FlushOptions = {}): Promise<boolean> {
  const { of, all, readNow, frameGoes, isAway, afterRead } = options;
  const open = livePage();
  const page = open && (of === undefined || pagesIn(of).includes(open)) ? open : null;
  try {
    if (page && !readNow && editorFrame()?.isReady) {
      const patience = all || frameGoes ? LAST_WORDS_TAKE_MS : undefined;
      if (!(await flushEditorWriting(toEditorFrame, patience, isAway)) && frameGoes) page.takeTyped();
    }
  } finally {
    if (page) cancelAutosave();
    afterRead?.();
  }
  const others = (of === undefined ? pagesLeft() : pagesIn(of)).filter((one) => one !== page);
  const left = writeLeft(others);
  const isAboutLeft = all || of !== undefined;
  const texts = isAboutLeft && saveTexts(of);
  const isSaved = page === null || (await writeNow(page));
  return (!isAboutLeft || ((await left).every(Boolean) && (await texts))) && isSaved;
}

/** The connection is back: what could not be saved meanwhile is, also of pages that were left for others. */
export async function saveAgain(): Promise<void> {
  kickRetryQueue();
  // That its room was out of reach when a page was left is told at the first try only.
  if (!(await writeLeft(pagesLeft())).every(Boolean)) await writeLeft(pagesLeft());
}

function writeLeft(pages: readonly LivePage[]): Promise<boolean[]> {
  return Promise.all(pages.filter((one) => !isSettledElsewhere(one)).map(writeNow));
}

async function writeNow(page: LivePage): Promise<boolean> {
  return !isUnsaved(page) || noteResult(page, await writePage(page));
}
