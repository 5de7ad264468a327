/*
 * Checks which notice wins when several facts hold at once, and how the save chip words its
 * states. Each row changes a few facts of an untroubled state, and the picked notice is written as
 * one short string: tone, lines, then offers. Since the picker returns at its first fitting case,
 * rows with two troubles pin down the order of its cases.
 */
import { expect, test } from 'vitest';
import { type ConnectionNoticeInput, pickConnectionNotice } from './connection-notice.ts';
import { saveChipCopy } from './save-chip.ts';

/**
 * Nothing needs saying in this state, as the first row proves, so whatever a row gets comes from
 * the facts that it changes.
 */
const FINE: ConnectionNoticeInput = {
  online: true,
  editingBlockedOffline: false,
  hasUnsavedChanges: false,
  signedIn: true,
  serverReachable: true,
  serverDraining: false,
  desktopApp: false,
  saveStuck: false,
  collabReconnecting: false,
  saveRecoveredPulse: false,
  backOnlinePulse: false,
};
const down = { serverReachable: false };
const unsaved = { hasUnsavedChanges: true };

test.each<[Partial<ConnectionNoticeInput>, string | null]>([
  [{}, null],
  [
    { online: false, editingBlockedOffline: true, ...down, saveStuck: true },
    'warn: offlineEditingPaused allSaved editingResumes',
  ],
  [{ online: false, ...unsaved, ...down }, 'warn: offline changesKeptUntilReconnect'],
  [{ online: false }, 'warn: offline newChangesSaveLater'],
  [
    { ...down, ...unsaved, desktopApp: true },
    'warn: serverDown changesKeptUntilBack localFilesStillWork, try now',
  ],
  [{ ...down, desktopApp: true }, 'warn: serverDown allSaved localFilesStillWork'],
  [{ ...down, serverDraining: true, saveStuck: true }, 'calm: deploy.updating'],
  [{ ...down, signedIn: false }, null],
  [{ saveStuck: true, signedIn: false }, 'warn: saveStuck keepTabOpen, try now, last saved'],
  [{ collabReconnecting: true, backOnlinePulse: true }, 'calm: reconnecting'],
  [{ collabReconnecting: true, signedIn: false }, null],
  [{ saveRecoveredPulse: true, backOnlinePulse: true }, 'ok: savedAgain'],
  [{ backOnlinePulse: true, ...unsaved }, 'ok: backOnlineSaving'],
])('%o says %s', (facts, said) => {
  const notice = pickConnectionNotice({ ...FINE, ...facts });
  // Only the connection prefix is cut off, so the key deploy.updating is seen whole and shows that
  // it comes from another group of texts.
  const lines = notice?.messageKeys.map((key) => key.replace(/^connection\./, '')).join(' ');
  const offers = [notice?.tryNow && ', try now', notice?.showLastSaved && ', last saved']
    .filter(Boolean)
    .join('');
  // Without a notice the left side is null itself, which is what the rows with null expect.
  expect(notice && `${notice.tone}: ${lines}${offers}`).toBe(said);
});

test('the save chip speaks of four states', () => {
  // A state that the chip doesn't know, here lost, gives no copy rather than a default one.
  expect(['saved', 'saving', 'retrying', 'error', 'lost'].map((state) => saveChipCopy(state)?.tone)).toEqual([
    'calm',
    'busy',
    'warn',
    'error',
    undefined,
  ]);
  expect(saveChipCopy('error', 'signin')).toMatchObject({
    hintKey: 'saveStatus.errorHintSignin',
    actionable: true,
  });
});
