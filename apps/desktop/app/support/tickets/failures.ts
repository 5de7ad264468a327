// What a refused ticket or reply says to the person, with the service's own reason.
import { errText, statusOf } from '../../core/service/network-error.ts';
import type { Translate } from '../../core/words/translate.ts';

export function fileFailure(key: string, failure: unknown, t: Translate): string {
  return t(key, { detail: errText(failure, `HTTP ${statusOf(failure) ?? ''}`.trim()) });
}
