import { expect, test, vi } from 'vitest';
import { areaDictionary } from './area-dictionary.ts';

test('an area speaks the languages that it has files for, text by text', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const french = vi.fn(async () => ({ 'a.pin': 'Épingler {n}', 'a.empty': '' }));
  const broken = vi.fn(() => Promise.reject(new Error('gone')));
  const area = areaDictionary('finds', { fr: french, de: broken }, { 'a.pin': 'Pin {n}', 'a.empty': 'Empty' });
  expect(area.text('fr', 'a.pin', { n: 2 })).toBe('Pin 2');
  await Promise.all([area.load('fr'), area.load('fr'), area.load('de'), area.load('ta')]);
  expect(french).toHaveBeenCalledOnce();
  const read = (locale: string) => ['a.pin', 'a.empty', 'Ask {product}'].map((key) => area.text(locale, key));
  expect(read('fr')).toEqual(['Épingler {n}', 'Empty', 'Ask Tiravel']);
  expect(read('de')).toEqual(['Pin {n}', 'Empty', 'Ask Tiravel']);
  expect(warn.mock.calls[0]).toEqual([
    '[words]',
    '[finds] language table failed',
    { locale: 'de', err: 'gone' },
  ]);
  await area.load('de');
  expect(broken).toHaveBeenCalledTimes(2);
});
