import { expect, test, vi } from 'vitest';
import { areaDictionary } from './area-dictionary.ts';

test('a language is fetched once; one that failed, by whoever asks next', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const french = vi.fn(async () => ({ Pin: 'Épingler' }));
  const broken = vi.fn(() => Promise.reject(new Error('gone')));
  const area = areaDictionary('finds', { fr: french, de: broken });
  await Promise.all([area.load('fr'), area.load('fr'), area.load('de'), area.load('ta')]);
  expect(french).toHaveBeenCalledOnce();
  expect(['fr', 'de', 'ta'].map(area.table)).toEqual([{ Pin: 'Épingler' }, undefined, undefined]);
  expect(warn.mock.calls[0]).toEqual([
    '[words]',
    '[finds] language table failed',
    { locale: 'de', err: 'gone' },
  ]);
  await area.load('de');
  expect(broken).toHaveBeenCalledTimes(2);
});
