// Files and folders of the computer that can't be read stay behind when an upload takes the rest. Whoever deletes the
// original has to know.
import { leafOf } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

const MOST_NAMED = 5;
const STAYS_MS = 12_000;

export function tellOfUnread(paths: readonly string[]): void {
  if (paths.length === 0) return;
  const names = paths.slice(0, MOST_NAMED).map(leafOf).join(', ');
  const rest = paths.length - MOST_NAMED;
  const more = rest > 0 ? ` ${t('upload.more', { count: rest })}` : '';
  showToast(t('upload.unread', { names: names + more }), { kind: 'error', durationMs: STAYS_MS });
}
