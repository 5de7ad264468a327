// What the program runs in the page of an export window, as one script. `page-runtime/exports` adds what lays out as the page itself does.
import { CAPTURE_GLOBAL, type CaptureRoutines } from '../capture-routines.ts';
import { breakAsOnScreen } from './break-as-on-screen.ts';
import { boxesApart } from './deck/boxes-apart.ts';
import { extractComposition } from './deck/composition-walk.ts';
import { layOutSlides } from './deck/deck-layout.ts';
import { collectDeckMotion } from './deck/deck-motion.ts';
import { holdBars, scrollDownTo } from './deck/held-bars.ts';
import { showForPicture } from './deck/picture-view.ts';
import { extractDocxModel } from './docx/document-walk.ts';
import { elementRect } from './element-box.ts';
import {
  applyBreakHintsInPage,
  contentWidth,
  missingPictures,
  pageDesignsItsOwnPrint,
  pageGround,
} from './print-hints.ts';
import { linkPlaces, readDocPages, showCover, writePageNumbers } from './printed-document.ts';
import { alignNumbers, leaveOutEmptyEdges } from './printed-sheet.ts';
import { shrinkForPaper } from './printed-slides.ts';
import { fontsReady, isStill, settleForPrintInPage, settleMathInPage, settleMedia } from './settle-page.ts';
import { writtenFonts } from './written-fonts.ts';

/**
 * Each key is the imported function's own name, so a function renamed in its file needs the same
 * new name in `CaptureRoutines`, or its old key here. As the type is `Partial`, the compiler
 * refuses a key that it doesn't know, but says nothing of one that is missing.
 */
const routines: Partial<CaptureRoutines> = {
  isStill,
  settleMedia,
  fontsReady,
  settleMathInPage,
  settleForPrintInPage,
  elementRect,
  writtenFonts,
  pageDesignsItsOwnPrint,
  applyBreakHintsInPage,
  breakAsOnScreen,
  contentWidth,
  pageGround,
  missingPictures,
  shrinkForPaper,
  alignNumbers,
  leaveOutEmptyEdges,
  readDocPages,
  showCover,
  linkPlaces,
  writePageNumbers,
  layOutSlides,
  extractComposition,
  collectDeckMotion,
  boxesApart,
  showForPicture,
  holdBars,
  scrollDownTo,
  extractDocxModel,
};

// Happens as soon as the script runs; nothing is exported, so callers reach the routines through
// this key. The object there is replaced as a whole, not merged: what was added to an earlier one
// is gone after a second run.
Object.assign(globalThis, { [CAPTURE_GLOBAL]: routines });
