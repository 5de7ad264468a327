import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { DOCUMENT_FONT } from './fonts-ahead.ts';

test('the fonts that are looked for ahead are those of documents', () => {
  const sheet = readFileSync(
    new URL('../../page-runtime/page-styles/doc/doc-widget.css', import.meta.url),
    'utf8',
  );
  const font = /--lx-doc-font:([^;]+);/.exec(sheet)![1]!;
  expect(font.replace(/\s+/g, ' ').trim().replace('"Inter"', 'Inter')).toBe(DOCUMENT_FONT);
});
