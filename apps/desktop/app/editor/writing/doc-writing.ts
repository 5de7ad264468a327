// Whether the person is writing in the paper of a document, or has pressed the desk around it and means the page itself.
import { useEffect, useState } from 'react';
import { DOC_PAGE_EVENT, DOC_WRITING_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

let isPagePicked = false;
let isWriting = false;

/** As the page reports it; also when the shell takes the selection away. */
export function noteDocWriting(state: boolean | 'page'): void {
  const [page, writing] = [state === 'page', state === true];
  if (page !== isPagePicked) {
    isPagePicked = page;
    sendWindowEvent(DOC_PAGE_EVENT, page);
  }
  if (writing !== isWriting) {
    isWriting = writing;
    sendWindowEvent(DOC_WRITING_EVENT, writing);
  }
}

export function followDocWriting(): () => void {
  return onFrameReport('doc:writing', noteDocWriting);
}

export function useDocPage(): boolean {
  return useFlag(DOC_PAGE_EVENT, () => isPagePicked);
}

export function useDocWriting(): boolean {
  return useFlag(DOC_WRITING_EVENT, () => isWriting);
}

function useFlag(event: string, read: () => boolean): boolean {
  const [isOn, setOn] = useState(read);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each event has one flag.
  useEffect(() => {
    setOn(read());
    const hear = (change: Event) => setOn(Boolean((change as CustomEvent).detail));
    window.addEventListener(event, hear);
    return () => window.removeEventListener(event, hear);
  }, [event]);
  return isOn;
}
