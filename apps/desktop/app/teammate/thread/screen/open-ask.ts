// Links, notices and other areas lead to a single ask, also before the screen is there: the window holds its id until it is
// shown.
import { sendWindowEvent, TEAMMATE_OPEN_EVENT, type TeammateOpenDetail } from '../../../core/window-events.ts';

declare global {
  interface Window {
    __lxTeammateOpenAsk?: string;
  }
}

export function openAskInThread(askId: string): void {
  window.__lxTeammateOpenAsk = askId;
  sendWindowEvent(TEAMMATE_OPEN_EVENT, { ask: askId, tab: 'requests' } satisfies TeammateOpenDetail);
}

export function awaitedAsk(): string | null {
  return window.__lxTeammateOpenAsk ?? null;
}

export function askIsShown(askId: string): void {
  if (window.__lxTeammateOpenAsk === askId) delete window.__lxTeammateOpenAsk;
}
