import { expect, onTestFinished, test, vi } from 'vitest';
import { session } from '../../../core/session/session.ts';
import type { SyncClient, SyncHandlers } from '../../../editor/sync/sync-client.ts';
import { type LivePage, setLivePage } from '../live-page.ts';
import { scheduleRetry } from '../saving/retry-save.ts';
import { installPageRoom } from './install-page-room.ts';
import * as pageRoom from './page-room.ts';

test('what couldn’t be saved on the way is saved as soon as the line is back', async () => {
  let line: SyncHandlers | undefined;
  const known: Partial<SyncClient> = { connectSync: (handlers) => (line = handlers) };
  const client = {
    ...known,
    joinPageRoom() {},
    leavePageRoom() {},
    seedContent() {},
    updateContent() {},
    kickSync() {},
  };
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  installPageRoom(async () => [client as unknown as SyncClient, pageRoom]);
  await expect.poll(() => line).toBeDefined();

  const page = { filePath: 'ws/plan.html', edition: 1, savedEdition: 0, text: () => 'words' } as LivePage;
  page.textWithTyped = () => null;
  page.saved = { text: '', revision: null };
  setLivePage(page);
  const save = vi.fn(async () => true);
  scheduleRetry(page, 4, save);
  line!.onReconnected!();
  expect(save).toHaveBeenCalledWith(page, 4);
  setLivePage(null);
});

test('a line whose code can’t be fetched without a connection comes with that', async () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  onTestFinished(() => isOnline.mockRestore());
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  const loadLine = vi.fn(() => Promise.reject(new Error('no connection')));
  installPageRoom(loadLine);
  await new Promise((rest) => setTimeout(rest));
  window.dispatchEvent(new Event('online'));
  expect(loadLine).toHaveBeenCalledTimes(2);
});
