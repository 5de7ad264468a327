// While somebody reads on in a narrow page, or writes in it, what floats over it leaves the words free; and a dialog of the page in any.
import { onFrameReport } from '../reports/frame-reports.ts';

/** On the root, for the styles of the page's desk. */
const READS_ON_ATTR = 'data-reads-on';
const DIALOG_ATTR = 'data-page-dialog';

/** Works until the function that it answers is called. */
export function followReadingOn(): () => void {
  const root = document.documentElement;
  const noteReading = (readsOn: boolean) => root.toggleAttribute(READS_ON_ATTR, readsOn);
  const noteDialog = (isOpen: boolean) => root.toggleAttribute(DIALOG_ATTR, isOpen);
  const forget = () => {
    noteReading(false);
    noteDialog(false);
  };
  const ends = [
    onFrameReport('page:reads-on', noteReading),
    onFrameReport('page:dialog', noteDialog),
    onFrameReport('frame:ready', forget),
    // One that is only read never tells of it.
    onFrameReport('frame:went', forget),
  ];
  return () => {
    for (const end of ends) end();
    forget();
  };
}
