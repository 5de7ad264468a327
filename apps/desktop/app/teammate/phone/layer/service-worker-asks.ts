// Buttons of web notifications: the service worker tells an open window which ask they are about.
import { withParams } from '#shared/text/query.ts';
import { replaceAddress } from '../../../core/address/address-bar.ts';
import { splitSwAction } from '../../../core/boot/notification-action.ts';
import { briefly, log } from '../native/phone-log.ts';
import { type PhoneIntent, parsePhoneIntent, stripIntentFromUrl } from './phone-intent.ts';

/**
 * Until the function that it answers is called. What was pressed stands in the address for one turn: a page that is being
 * left just then finds it there when it comes back.
 */
export function followWorkerAsks(run: (intent: PhoneIntent | null) => void): () => void {
  let isOver = false;
  const hear = ({ data }: MessageEvent): void => {
    const { type, id, action, ...told } = Object(data) as Record<string, unknown>;
    if (type !== 'ask' || typeof id !== 'string') return;
    const { act, at } = splitSwAction(action) ?? told;
    if (typeof act !== 'string') return;
    const intent = { ask: id, act, at: typeof at === 'string' ? at : null };
    const refused = replaceAddress(location.pathname + withParams(location.search, intent) + location.hash);
    if (refused) log.warn('could not park the intent', { message: briefly(refused, 40) });
    setTimeout(() => {
      if (isOver) return;
      stripIntentFromUrl();
      run(parsePhoneIntent(withParams('', intent)));
    });
  };
  navigator.serviceWorker?.addEventListener('message', hear);
  return () => {
    isOver = true;
    navigator.serviceWorker?.removeEventListener('message', hear);
  };
}
