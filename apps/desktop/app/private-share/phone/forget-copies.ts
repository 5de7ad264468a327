// Signing out in a browser takes the private copies along: the next person there finds nothing of them. Their owner's
// computer seals them anew for whoever signs in again. A phone's own program keeps them, as it keeps the keys.
import { deviceStorage } from '../../core/host/device-storage.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { isNativeShell } from '../../core/phone/bridge.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { CopyFacts } from './copies.ts';
import { DB, readRecords } from './database.ts';
import { copyPlace, DEVICE_MEMO, hasKeptCopies, unsentComments } from './phone-records.ts';

/** Asks when comments would be lost that nobody has been sent. */
export async function mayLeaveCopies(userId: string): Promise<boolean> {
  if (isNativeShell() || !hasKeptCopies(userId)) return true;
  const copies = await readRecords<CopyFacts>('copies', copyPlace(userId)).catch(() => []);
  if (copies.every((copy) => copy.stopped || unsentComments(copy).length === 0)) return true;
  return showConfirmOverlay(t('phoneCopies.unsentBody'), {
    title: t('phoneCopies.unsentTitle'),
    confirmLabel: t('logout.unsavedConfirm'),
    danger: true,
    testId: 'logout-unsent',
  });
}

export function forgetCopies(): void {
  const storage = deviceStorage();
  const memos = Object.keys(storage ?? {}).filter((key) => key.startsWith(DEVICE_MEMO));
  if (isNativeShell() || !memos.length) return;
  for (const memo of memos) storage?.removeItem(memo);
  indexedDB.deleteDatabase(DB);
}
