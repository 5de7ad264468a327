// Where somebody reads in a page that they can't edit.
import type { ReadingPlace } from '#shared/frame/frame-channels.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { frameAnswer } from '../../editor/reports/frame-answer.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';

/** A page that is busy longer is shown from its top. */
const ANSWERS_WITHIN_MS = 500;

/** Opens the page anew by `open`, and takes its reader back to where they are now. */
export async function readOnAfter(open: () => Promise<void>): Promise<void> {
  const before = thisOpening();
  const place = await readingPlace();
  await open();
  const page = thisOpening();
  // It may be gone, or the person has opened another one meanwhile.
  if (!place || before.isOpen() || page.filePath !== before.filePath) return;
  const end = onFrameReport('frame:went', () => {
    end();
    page.send('page:read-on', place);
  });
}

function readingPlace(): Promise<ReadingPlace | null> {
  return frameAnswer(() => toEditorFrame('page:where'), {
    channel: 'page:reading-at',
    withinMs: ANSWERS_WITHIN_MS,
  });
}
