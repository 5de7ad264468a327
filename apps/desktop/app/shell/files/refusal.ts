// What a failed file operation says to the person.
import { statusOf } from '../../core/service/network-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

/** The workspace's own words when they help; else the text of the operation. */
export function refusalOf(failure: unknown, key: string): string {
  const status = statusOf(failure);
  if (status === 404) return t('fileOps.gone');
  const { error, message } = (failure ?? {}) as { error?: unknown; message?: unknown };
  const words = [error, message].find((text) => typeof text === 'string' && text !== '') as string | undefined;
  return words && !(status && status >= 500) ? sentence(words) : t(key);
}

function sentence(words: string): string {
  const [first = '', ...rest] = words;
  return first.toLocaleUpperCase() + rest.join('') + (/[.!?…]$/.test(words) ? '' : '.');
}
