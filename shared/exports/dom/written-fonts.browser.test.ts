/*
 * Adds one style element to the page and checks which addresses `writtenFonts` reads from it.
 */
import { expect, test } from 'vitest';
import { writtenFonts } from './written-fonts.ts';

test('fonts are found wherever the styles of a page hold them', () => {
  const style = document.createElement('style');
  style.textContent = `
    @font-face { font-family: A; src: url('data:font/ttf;base64,AA==') format('truetype'), url(a.ttf) }
    @media all { @layer b { @font-face { font-family: B; src: url(data:font/ttf;base64,AB==) } } }
    @font-face { font-family: A; font-weight: 700; src: url("data:font/ttf;base64,AA==") }
    p { background: url(data:image/png;base64,AC==) }`;
  document.head.append(style);
  // AA== stands in two rules but is listed once; `a.ttf` and the background picture are no
  // written-out fonts.
  expect(writtenFonts()).toEqual(['data:font/ttf;base64,AA==', 'data:font/ttf;base64,AB==']);
  style.remove();
});
