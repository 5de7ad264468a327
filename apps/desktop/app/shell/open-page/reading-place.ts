// Where somebody is in a page, for when it is opened anew in its place.
import type { ReadingPlace, WritingPlace } from '#shared/frame/frame-channels.ts';
import { editorFrame, toEditorFrame } from '../../editor/frame/frame-target.ts';
import { type PageOpening, thisOpening } from '../../editor/frame/page-opening.ts';
import { frameAnswer } from '../../editor/reports/frame-answer.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';

/** A page that is busy longer is shown from its top. */
const ANSWERS_WITHIN_MS = 500;

/** Opens the page anew by `open`, and takes its reader back to where they are now. */
export async function readOnAfter(open: () => Promise<void>): Promise<void> {
  const before = thisOpening();
  const place = await readingPlace();
  await open();
  if (place) whenAnew(before, 'frame:went', (page) => page.send('page:read-on', place));
}

/** The same for whoever writes in it: the caret stands there again, as far as the place is still there. */
export async function writeOnAfter(open: () => Promise<void>): Promise<void> {
  const before = thisOpening();
  const place = editorFrame()?.isReady ? await writingPlace() : null;
  await open();
  if (place) whenAnew(before, 'frame:ready', (page) => page.send('page:write-on', place));
}

/** To be called as soon as a page was opened anew. It may be gone, or the person has opened another one meanwhile. */
export function whenAnew(
  before: PageOpening,
  isThere: 'frame:went' | 'frame:ready',
  goOn: (page: PageOpening) => void,
): void {
  const page = thisOpening();
  if (before.isOpen() || page.filePath !== before.filePath) return;
  const end = onFrameReport(isThere, () => {
    end();
    goOn(page);
  });
}

function writingPlace(): Promise<WritingPlace | null> {
  return frameAnswer(() => toEditorFrame('page:where-written'), {
    channel: 'page:writing-at',
    withinMs: ANSWERS_WITHIN_MS,
  });
}

function readingPlace(): Promise<ReadingPlace | null> {
  return frameAnswer(() => toEditorFrame('page:where'), {
    channel: 'page:reading-at',
    withinMs: ANSWERS_WITHIN_MS,
  });
}
