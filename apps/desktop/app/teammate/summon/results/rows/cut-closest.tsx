// Above rows that aren't quite what was asked for: what is missing.
import type { ReactNode } from 'react';
import type { Translate } from '../../../../core/words/translate.ts';
import type { CutView } from '../../words/cut-view.ts';
import { missedKindLine } from '../../words/missed-kind.ts';

type Missed = Pick<CutView, 'missed' | 'missedWhen' | 'missedKind' | 'missedWhere'>;

export function CutClosest({ t, ...missed }: Missed & { t: Translate }): ReactNode {
  return (
    <p className="sm-closest" role="status">
      {missed.missed === 'absent' && <strong>{t('teammate.cut.absent')}</strong>}
      <span>{closestWords(t, missed)}</span>
    </p>
  );
}

/**
 * A miss of `kind` that comes without its `missedKind` can't be put into words and falls through
 * to the general line.
 */
function closestWords(t: Translate, { missed, missedWhen, missedKind, missedWhere }: Missed): string {
  if (missed === 'kind' && missedKind) return missedKindLine(t, missedKind, missedWhere);
  if (missed === 'time') {
    // The time is named only where there are words for it.
    return missedWhen ? t('teammate.cut.missedTimeNamed', { when: missedWhen }) : t('teammate.cut.missedTime');
  }
  // Everything left over ends at `closest`, `absent` too, which has its own strong line in front
  // of this one.
  return t(missed === 'attribute' ? 'teammate.cut.missedAttr' : 'teammate.cut.closest');
}
