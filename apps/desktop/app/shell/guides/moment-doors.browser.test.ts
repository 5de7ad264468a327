// The doors behind "Try it", and what the person has begun behind them.
import { expect, test, vi } from 'vitest';
import { forgetStreamRequest, keepStreamRequest } from '../../create/composer/request-recall.ts';
import { composerSeed } from '../creating/flow/pending-prompt.ts';
import { MOMENT_DOORS } from './moment-doors.ts';

vi.mock(import('../place/create-view.ts'), async (original) => ({
  ...(await original()),
  openCreateView: async () => {},
}));

test('an example takes the place of no request that was typed and not sent', () => {
  keepStreamRequest({ text: 'A letter to the tenants, about the' });
  MOMENT_DOORS.openComposer('A form for the summer fair');
  expect(composerSeed.get()).toBe('');
  forgetStreamRequest();
  MOMENT_DOORS.openComposer('A form for the summer fair');
  expect(composerSeed.get()).toBe('A form for the summer fair');
});
