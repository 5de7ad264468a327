// Everything that the program runs in the page of an export window, as one script.
import { CAPTURE_GLOBAL, type CaptureRoutines } from '../capture-routines.ts';
import { elementRect } from './element-box.ts';
import { fontsReady, settleForPrintInPage, settleMathInPage, settleMedia } from './settle-page.ts';

const routines: Partial<CaptureRoutines> = {
  settleMedia,
  fontsReady,
  settleMathInPage,
  settleForPrintInPage,
  elementRect,
};

Object.assign(globalThis, { [CAPTURE_GLOBAL]: routines });
