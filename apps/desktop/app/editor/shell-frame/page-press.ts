// Tells the shell that the open page was pressed. What floats over the page closes then.
import { PAGE_PRESS_EVENT, sendWindowEvent } from '../../core/window-events.ts';

export function announcePagePress(): void {
  sendWindowEvent(PAGE_PRESS_EVENT);
}
