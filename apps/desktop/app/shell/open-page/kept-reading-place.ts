// Where somebody reads, for as long as their tab lives. A phone drops the pages that nobody looks at; whoever comes back
// reads on where they were.
import type { ReadingPlace } from '#shared/frame/frame-channels.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { openFile } from './open-file.ts';

const KEPT_KEY = 'lx_reading';
/** What a page that has just loaded is still told comes first. */
const SETTLES_MS = 400;

let hasBegun = false;

/** Works until the function that it answers is called. */
export function keepReadingPlace(): () => void {
  const begin = () => {
    // Later ones are opened from within the app, at their beginning or where a link leads.
    const isLed = hasBegun || openFile.get()?.at || location.hash || location.search;
    hasBegun = true;
    const page = thisOpening();
    const place = isLed ? null : keptPlace(page.filePath);
    if (place) setTimeout(() => page.send('page:read-on', place), SETTLES_MS);
  };
  const ends = [
    onFrameReport('page:reading-at', (place) => keep(thisOpening().filePath, place)),
    onFrameReport('frame:ready', begin),
    // One that is only read.
    onFrameReport('frame:went', begin),
  ];
  return () => {
    for (const end of ends) end();
  };
}

function keep(filePath: string, place: ReadingPlace): void {
  try {
    sessionStorage.setItem(KEPT_KEY, JSON.stringify({ filePath, place }));
  } catch {
    // Then it opens at its beginning.
  }
}

function keptPlace(filePath: string): ReadingPlace | null {
  try {
    const kept = JSON.parse(sessionStorage.getItem(KEPT_KEY) ?? 'null');
    return kept?.filePath === filePath && kept.place.y > 0 ? kept.place : null;
  } catch {
    return null;
  }
}
