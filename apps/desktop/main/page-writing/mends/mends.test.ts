/*
 * Checks the counting of fields and two mends on small pages, where parts that must stay untouched
 * stand beside those that change.
 */
import { expect, test } from 'vitest';
import { removeDuplicateInlineScripts } from './duplicate-scripts.ts';
import { declareFluidRows } from './fluid-rows.ts';
import { formControls } from './form-controls.ts';

test('fields to fill in are counted', () => {
  const html = `<input><INPUT type='Hidden'><input type=submit><input type=email><select></select>
    <textarea><input></textarea><!-- <input> --><script>"<input>"</script>`;
  // The plain input, the email input, the select and the textarea count. Inputs inside the
  // textarea, the comment and the script are only text.
  expect(formControls(html)).toBe(4);
});

/**
 * The hidden paragraph must not count as a child; otherwise four rows would be needed on mobile
 * instead of three.
 */
const rows = (places: string[], attributes = '') =>
  `<section class="lx-fluid"${attributes}>${places.map((place) => `<p style="--dy:${place}">x</p>`).join('')}<p hidden></p></section>`;
const defaults = '<style>:root{--rows:12;--mrows: 9}</style>';

test.each([
  ['', ' style="--rows:6;--mrows:3"'],
  [" style='color:red; '", " style='color:red;--rows:6;--mrows:3'"],
  [' style="--rows:4"', ' style="--rows:4;--mrows:3"'],
])('a section says how many rows it needs: %s', (attributes, declared) => {
  const places = ['1/3', '3 / 5', '5/7'];
  const page = defaults + rows(places, attributes) + rows(['span 2'], ' style="--mrows:1"');
  expect(declareFluidRows(page)).toBe(page.replace(rows(places, attributes), rows(places, declared)));
});

test('a wiring script that comes again goes, with its line', () => {
  const wires = `<script>\ndocument.querySelector('#b').addEventListener('click', () => { count += 1; draw(count); });\n</script>`;
  const own = wires.replace('count += 1', 'document.currentScript');
  const short = '<script>a.onclick = b</script>';
  // Both later copies go, while the scripts with document.currentScript and the short ones stay
  // doubled.
  expect(
    removeDuplicateInlineScripts(`${wires}\r\n<p>${own}${own}${wires}\r\n${short}${short}${wires}</p>`),
  ).toBe(`${wires}\r\n<p>${own}${own}${short}${short}</p>`);
});
