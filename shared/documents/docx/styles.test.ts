/*
 * Checks which style names are taken for code, each in a table of its own.
 */
import { expect, test } from 'vitest';
import { type DocxStyles, styleIsCode } from './styles.ts';

const isCode = (name: string) => {
  // The id matches no pattern itself, so the name alone decides.
  const styles = { styles: new Map([['x', { name }]]) } as unknown as DocxStyles;
  return styleIsCode(styles, 'x');
};

test('styles for code are known by their names, and those for letters and addresses are none', () => {
  const code = ['Code', 'Source Code', 'HTML Code', 'CodeBlock', 'Verbatim Char', 'Listing', 'Quellcode'];
  const others = ['Plain Text', 'Source', 'Postal Code', 'Barcode', 'Code of Conduct', 'Texte brut'];
  // Filtering keeps the order, so a missed name and a wrongly taken one both fail here.
  expect([...code, ...others].filter(isCode)).toEqual(code);
});
