import type { Translate } from '../../../core/words/translate.ts';

/** Says of each feature that it is in trial. */
export function labsLine(t: Translate, line: string): string {
  return `${t('teammateStandalone.you.labs')} · ${line}`;
}
