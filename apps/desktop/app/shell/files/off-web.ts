// Says what isn't on the web any more after it has moved, or has come back from the trash: nobody may have meant that.
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { displayNameOf } from './item-name.ts';

const MOST_NAMES = 3;
const STAYS_MS = 10_000;

export function tellOffWeb(paths: readonly string[]): void {
  if (paths.length === 0) return;
  const names = paths.slice(0, MOST_NAMES).map((path) => displayNameOf(path));
  const more = paths.length > MOST_NAMES ? ['…'] : [];
  showToast(t('fileOps.offWeb', { names: [...names, ...more].join(', ') }), {
    kind: 'warning',
    durationMs: STAYS_MS,
  });
}
