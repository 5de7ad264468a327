/*
 * Ties the address of the font that is asked for ahead to the two places it has to agree with: the
 * documents' stylesheet and the font package's own CSS.
 */
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { expect, test } from 'vitest';
import { DOCUMENT_FACE } from './fonts-ahead.ts';

const read = (file: string) => readFileSync(new URL(`../../../../${file}`, import.meta.url), 'utf8');

test('the typeface that comes ahead is that of documents', () => {
  expect(read('apps/desktop/page-runtime/page-styles/doc/doc-widget.css')).toMatch(
    /--lx-doc-font:\s*"?Inter"?,/,
  );
  expect(read('node_modules/@fontsource-variable/inter/wght.css')).toContain(`/${basename(DOCUMENT_FACE)}`);
});
