// What the person wants of an ask when they come from outside the page: by an address, or by a notification's button.
import { withParams } from '#shared/text/query.ts';
import { isUuid } from '#shared/text/uuid.ts';
import { replaceAddress } from '../../../core/address/address-bar.ts';
import { ACTION_TOKEN_RE } from '../../../core/phone/push.ts';
import { briefly, log } from '../native/phone-log.ts';

const ACTIONS = ['send', 'look', 'open'] as const;

export type PhoneAction = (typeof ACTIONS)[number];

export interface PhoneIntent {
  /** In lower case. */
  askId: string;
  action: PhoneAction | null;
  /** Proves that a notification's own button was pressed. */
  token: string | null;
}

/** Of an address's query. Null where it names no ask. */
export function parsePhoneIntent(search: string | URLSearchParams): PhoneIntent | null {
  const query = new URLSearchParams(search);
  const askId = query.get('ask');
  if (!isUuid(askId)) return null;
  const token = query.get('at');
  return {
    askId: askId.toLowerCase(),
    action: ACTIONS.find((action) => action === query.get('act')) ?? null,
    token: token && ACTION_TOKEN_RE.test(token) ? token : null,
  };
}

/** An action is carried out once: a reload, or Back, must not repeat it. */
export function stripIntentFromUrl(): void {
  const { pathname, search, hash } = location;
  const tidy = withParams(search, { act: null, at: null, action: null });
  if (tidy === search) return;
  const refused = replaceAddress(pathname + tidy + hash);
  if (refused) log.warn('could not tidy the url', { message: briefly(refused, 40) });
}
