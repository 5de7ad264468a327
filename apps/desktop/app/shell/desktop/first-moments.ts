// What a window hears from its first moment on, before `around-screens.tsx` has come: the keys of opening and saving,
// files that are dragged over it, addresses that it is asked to open, and what its screens ask of those that come later.
import { commandLetter } from '#shared/frame/command-letter.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import {
  CHAT_FILED_EVENT,
  FILE_DROP_EVENT,
  FILE_WRITTEN_EVENT,
  GIVE_TO_CLASS_EVENT,
  OPEN_SYNC_CONFLICTS_EVENT,
  OPEN_SYNC_OVERLAY_EVENT,
  PAGE_FOUND_EVENT,
  REOPEN_FILE_EVENT,
  sendWindowEvent,
  TRIGGER_RELINK_EVENT,
  UPLOAD_COMPLETE_EVENT,
  WINDOW_ENDED_EVENT,
} from '../../core/window-events.ts';
import { onDocUi } from '../../editor/reports/frame-reports.ts';
import { openSearch } from '../../editor/view/typed-after-enter.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { openQuickOpen } from '../place/screen-aids.tsx';
import { installDraggedFiles } from './dragged-files.ts';
import { installOpenedAddresses } from './opened-addresses.ts';

/** Only what lies around the screens hears them. */
const HEARD_LATER = [
  ...[FILE_DROP_EVENT, UPLOAD_COMPLETE_EVENT, FILE_WRITTEN_EVENT, PAGE_FOUND_EVENT, REOPEN_FILE_EVENT],
  ...[OPEN_SYNC_CONFLICTS_EVENT, OPEN_SYNC_OVERLAY_EVENT, TRIGGER_RELINK_EVENT],
  ...[CHAT_FILED_EVENT, GIVE_TO_CLASS_EVENT, WINDOW_ENDED_EVENT],
];

let early: CustomEvent[] | null = [];

/** Works until the function that it answers is called. */
export function installFirstMoments(): () => void {
  const stop = new AbortController();
  installDraggedFiles(stop.signal);
  installOpenedAddresses(stop.signal);
  window.addEventListener('keydown', onKey, { signal: stop.signal });
  for (const name of HEARD_LATER)
    window.addEventListener(name, (event) => early?.push(event as CustomEvent), { signal: stop.signal });
  const endPage = onDocUi(({ open }) => {
    if (open === 'openFile') openQuickOpen();
    if (open === 'save') void flushPendingSave();
  });
  return () => {
    stop.abort();
    endPage();
  };
}

/** Somebody hears them from now on, and is told what there was so far. */
export function tellEarlyEvents(): void {
  const events = early ?? [];
  early = null;
  for (const { type, detail } of events) sendWindowEvent(type, detail);
}

function onKey(event: KeyboardEvent): void {
  if (event.ctrlKey === event.metaKey || event.altKey || event.shiftKey || event.defaultPrevented) return;
  const key = commandLetter(event);
  if (key !== 'o' && key !== 's') return;
  // The browser would open or save a file in place of the program.
  event.preventDefault();
  if (key === 's') void flushPendingSave();
  // What is typed until it is there is meant for it.
  else if (!isDialogOpen()) openSearch(openQuickOpen);
}
