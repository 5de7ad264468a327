// Whether the person has pressed the desk around the paper of a document, and means the page itself.
import { useEffect, useState } from 'react';
import { DOC_PAGE_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

let isPagePicked = false;

/** As the page reports it. */
function noteDocWriting(state: boolean | 'page'): void {
  const isPage = state === 'page';
  if (isPage === isPagePicked) return;
  isPagePicked = isPage;
  sendWindowEvent(DOC_PAGE_EVENT, isPage);
}

export function followDocWriting(): () => void {
  const ends = [
    onFrameReport('doc:writing', noteDocWriting),
    // Nobody has pressed anything in a page that has just been opened.
    onFrameReport('frame:ready', () => noteDocWriting(false)),
  ];
  return () => {
    for (const end of ends) end();
    noteDocWriting(false);
  };
}

export function useDocPage(): boolean {
  const [isPage, setPage] = useState(isPagePicked);
  useEffect(() => {
    setPage(isPagePicked);
    const hear = (change: Event) => setPage(Boolean((change as CustomEvent).detail));
    window.addEventListener(DOC_PAGE_EVENT, hear);
    return () => window.removeEventListener(DOC_PAGE_EVENT, hear);
  }, []);
  return isPage;
}
