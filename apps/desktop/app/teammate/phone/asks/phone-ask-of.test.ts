/*
 * Runs the real ask reader against a mocked service configuration, to show that a flag takes
 * effect between two asks.
 */
import { expect, test, vi } from 'vitest';
import { phoneAskOf } from './phone-ask-of.ts';

const flags: Record<string, string> = {};
vi.mock('../search/media-config.ts', () => ({
  phoneMediaConfig: async () => ({ models: { extra: { phoneEngine: { flags } } } }),
}));

test('the service can switch the newer rules of reading off, and on again', async () => {
  const kinds = async () => (await phoneAskOf('our honeymoon', 'en'))?.wire.kinds;
  expect(await kinds()).toEqual(['photo', 'video']);
  // `flags` is one shared object, and the configuration is asked for with each ask.
  flags.LX_PHOTO_ASK_SPRINT = '0';
  expect(await kinds()).toBeUndefined();
  delete flags.LX_PHOTO_ASK_SPRINT;
  expect(await kinds()).toEqual(['photo', 'video']);
});
