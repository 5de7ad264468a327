// While somebody reads on in a narrow page, or writes in it, what floats over it leaves the words free.
import { onFrameReport } from '../reports/frame-reports.ts';

/** On the root, for the styles of the page's desk. */
const READS_ON_ATTR = 'data-reads-on';

/** Works until the function that it answers is called. */
export function followReadingOn(): () => void {
  const note = (readsOn: boolean) => document.documentElement.toggleAttribute(READS_ON_ATTR, readsOn);
  const ends = [
    onFrameReport('page:reads-on', note),
    onFrameReport('frame:ready', () => note(false)),
    // One that is only read never tells of it.
    onFrameReport('frame:went', () => note(false)),
  ];
  return () => {
    for (const end of ends) end();
    note(false);
  };
}
