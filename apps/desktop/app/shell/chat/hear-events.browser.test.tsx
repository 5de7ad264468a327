/*
 * Renders ChatEvents in a browser and checks what it does with things that reach it from outside
 * the chat. Window events, the share target and the chatFeature store are the real ones, while
 * showDrive and refreshTreeForPath are spies that only count calls.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { chatFeature, NO_CHAT } from '../../chat/chat-feature.ts';
import { receiveShared } from '../../core/phone/share-target.ts';
import { CHAT_FILED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { ChatEvents } from './hear-events.tsx';

/**
 * Vitest moves vi.mock above the imports, so the spy has to be hoisted too for the factory to find
 * it.
 */
const showDrive = vi.hoisted(() => vi.fn(async () => {}));
vi.mock(import('../place/landing.ts'), async (original) => ({ ...(await original()), showDrive }));
const refreshTreeForPath = vi.hoisted(() => vi.fn(async () => {}));
vi.mock(import('../files/tree/folder-tree.ts'), async (original) => ({
  ...(await original()),
  refreshTreeForPath,
}));

test('a sheet that the chat has made in a folder appears in the list of files', async () => {
  await render(<ChatEvents />);
  sendWindowEvent(CHAT_FILED_EVENT, 'ada/Trips/Fees.html');
  expect(refreshTreeForPath).toHaveBeenCalledExactlyOnceWith('ada/Trips/Fees.html');
});

test('what was shared into the app before it stood brings the chat forward once it is known', async () => {
  receiveShared({ text: 'A poem' });
  await render(<ChatEvents />);
  // While the chat is off, nothing listens and the shared text stays waiting.
  expect(showDrive).not.toHaveBeenCalled();
  chatFeature.set({ ...NO_CHAT, on: true, usable: true });
  await vi.waitFor(() => expect(showDrive).toHaveBeenCalledExactlyOnceWith('chat'));
  receiveShared({ text: 'Another' });
  // The listener stands by now, so the second share is counted at once, without waiting.
  expect(showDrive).toHaveBeenCalledTimes(2);
});
