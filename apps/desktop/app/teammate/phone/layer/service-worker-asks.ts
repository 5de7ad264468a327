// Buttons of web notifications: the service worker tells an open window which ask they are about.
import { withParams } from '#shared/text/query.ts';
import { replaceAddress } from '../../../core/address/address-bar.ts';
import { splitSwAction } from '../../../core/boot/notification-action.ts';
import { briefly, log } from '../native/phone-log.ts';
import { type PhoneIntent, parsePhoneIntent, stripIntentFromUrl } from './phone-intent.ts';

/** Puts what was pressed into the address, and answers its query; null where the message tells of no press. */
export function parkAsk(data: unknown): string | null {
  const { type, id, action, ...told } = Object(data) as Record<string, unknown>;
  if (type !== 'ask' || typeof id !== 'string') return null;
  const { act, at } = splitSwAction(action) ?? told;
  if (typeof act !== 'string') return null;
  const intent = { ask: id, act, at: typeof at === 'string' ? at : null };
  const refused = replaceAddress(location.pathname + withParams(location.search, intent) + location.hash);
  if (refused) log.warn('could not park the intent', { message: briefly(refused, 40) });
  return withParams('', intent);
}

/**
 * Until the function that it answers is called. What was pressed stands in the address for one turn: a page that is being
 * left just then finds it there when it comes back.
 */
export function followWorkerAsks(run: (intent: PhoneIntent | null) => void): () => void {
  let isOver = false;
  const hear = ({ data }: MessageEvent): void => {
    const pressed = parkAsk(data);
    if (pressed === null) return;
    setTimeout(() => {
      if (isOver) return;
      stripIntentFromUrl();
      run(parsePhoneIntent(pressed));
    });
  };
  navigator.serviceWorker?.addEventListener('message', hear);
  return () => {
    isOver = true;
    navigator.serviceWorker?.removeEventListener('message', hear);
  };
}
