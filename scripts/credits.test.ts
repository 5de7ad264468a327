import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { creditList, licenceText, USES } from './credits.ts';
import { ROOT } from './folders.ts';

test('every package that the program needs is thanked by name', () => {
  const { dependencies } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));
  const thanked = Object.values(USES).flat();
  // These hold the same typefaces once more.
  const needed = Object.keys(dependencies).filter((name) => !name.startsWith('@fontsource/'));
  expect(needed.filter((name) => !thanked.includes(name))).toEqual([]);
});

test('a typeface is called by its name, and each leads to its source', () => {
  const list = creditList();
  expect(list.find(({ name }) => name === 'Source Serif 4')?.licence).toBe('OFL-1.1');
  expect(list.filter(({ url, licence }) => !/^https:\/\/\S+$/.test(url) || !licence)).toEqual([]);
  expect(licenceText()).toContain('Permission is hereby granted, free of charge');
});
