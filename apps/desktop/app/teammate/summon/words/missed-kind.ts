import type { Translate } from '../../../core/words/translate.ts';
import { isolated } from '../../thread/answers/isolated.ts';

const MISSED_KINDS: ReadonlySet<string> = new Set([
  ...['photo', 'screenshot', 'video', 'audio', 'pdf', 'doc', 'sheet', 'slides', 'text'],
]);
const PICTURE_KINDS: ReadonlySet<string> = new Set(['photo', 'screenshot', 'video']);

/** Says that there is none of the kind that was asked for. `where`: the place or topic that was named with it. */
export function missedKindLine(t: Translate, missed: string | undefined, where?: string): string {
  const kind = missed && MISSED_KINDS.has(missed) ? missed : 'file';
  const kinds = t(`teammate.cut.kinds.${kind}`);
  if (where) return t('teammate.cut.missedKindWhere', { kinds, where: isolated(where) });
  return PICTURE_KINDS.has(kind)
    ? t(`teammate.cut.missedKind.${kind}`)
    : t('teammate.cut.missedFormat', { kinds });
}
