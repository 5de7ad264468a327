// Whoever shows whether something is on the web hears here that it may be otherwise now.
import { PUBLISH_CHANGED_EVENT, sendWindowEvent } from '../../core/window-events.ts';

export function announcePublishChanged(): void {
  sendWindowEvent(PUBLISH_CHANGED_EVENT);
}
