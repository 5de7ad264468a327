// Which session is open, and whether it has the whole window: both stand in the address, so that a session can be linked to.
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';

export interface UrlState {
  sessionId: string | null;
  isFullScreen: boolean;
}

export function readUrlState(): UrlState {
  const query = addressQuery();
  return { sessionId: asSessionId(query.get('sessionId')), isFullScreen: query.get('view') === 'fullscreen' };
}

/** Makes no entry in the history, and leaves all other keys alone. */
export function writeUrlState(sessionId: string | null, isFullScreen: boolean): void {
  editQuery((query) => {
    if (sessionId) query.set('sessionId', sessionId);
    else query.delete('sessionId');
    if (sessionId && isFullScreen) query.set('view', 'fullscreen');
    else query.delete('view');
    return true;
  });
}

function asSessionId(text: string | null): string | null {
  const id = text?.trim() ?? '';
  return /^[\da-f-]{6,64}$/i.test(id) ? id : null;
}

/** The create session that a filter names: by itself, or in the address of a page that is being made. */
export function createSessionIn(filter: string): string | null {
  const named = /[?&]cs=([\da-f]{8})(?=&|#|$)/i.exec(filter.trim()) ?? /^([\da-f]{8})$/i.exec(filter.trim());
  return named?.[1] ?? null;
}
