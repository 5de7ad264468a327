/*
 * Gives asStrangersSee small pages and compares the whole returned markup, so a tag or space too
 * many fails as surely as a word that leaks. Each row of the table holds a label, the stored page
 * and what strangers get of it. Rows that expect their input back unchanged guard against cutting
 * too much.
 */
import { expect, test } from 'vitest';
import { asStrangersSee } from './seen-by-strangers.ts';

/**
 * Every mark may share this id, since cuts go by where a tag stands.
 */
const by = 'data-lx-suggestion="s1" data-lx-suggestion-by="Maria" data-lx-suggestion-at="2026-05-03T10:00:00Z"';
/**
 * `more` follows the attribute's name directly, so it has to begin with a space.
 */
const slide = (words: string, more = '') => `<section data-lumivex-slide${more}><h2>${words}</h2></section>`;
/**
 * The paragraph behind the table shows that cutting stops where the hidden row ends.
 */
const grid = (...rows: string[]) => `<table data-lx-grid><tbody>${rows.join('')}</tbody></table><p>End</p>`;

// In the replacement, the outer del loses only its tags and the ins inside it goes whole, which
// leaves "old " and "house". A hidden row keeps its tr, cells and colspan, because formulas name
// rows by number; one without an end tag ends at the next tr.
test.each([
  ['suggested words', `<p>We pay <ins ${by}>not </ins>at once.</p>`, '<p>We pay at once.</p>'],
  ['words to go', `<p>We pay <del ${by}>at <b>once</b></del>.</p>`, '<p>We pay at <b>once</b>.</p>'],
  [
    'a replacement, with words of somebody else in it',
    `<p><del ${by}>old <ins ${by}>er</ins>house</del><ins ${by}>new <del ${by}>red</del></ins></p>`,
    '<p>old house</p>',
  ],
  [
    'a whole line',
    `<ul><li>One</li><li id="a"><ins ${by}>Two</ins><ins ${by}> of it</ins><br></li></ul>`,
    '<ul><li>One</li></ul>',
  ],
  [
    'marks that are the text’s own',
    '<p><ins>new</ins> <del>old</del></p>',
    '<p><ins>new</ins> <del>old</del></p>',
  ],
  ['a hidden slide', slide('A') + slide('B', ' data-lx-skip=""') + slide('C'), slide('A') + slide('C')],
  [
    'words that “Ann <3” suggests',
    '<p>Yes<ins data-lx-suggestion="s1" data-lx-suggestion-by="Ann <3">, but later</ins></p>',
    '<p>Yes</p>',
  ],
  [
    'a hidden slide whose script writes another one',
    slide('A') + slide('B<script>add("<section>")</script>', ' data-lx-skip'),
    slide('A'),
  ],
  [
    'a drawn picture',
    '<img data-lx-gen="1" data-lx-brief="A cat > a dog" src="a.png">',
    '<img data-lx-gen="1" src="a.png">',
  ],
  [
    'what Vyr is still asked for',
    '<p>A</p><figure data-lx-pending="picture" data-lx-pending-id="lxp_1"><figcaption>The mayor, but funny</figcaption></figure><p>B</p>',
    '<p>A</p><p>B</p>',
  ],
  ['only hidden slides', slide('A', ' data-lx-skip'), slide('A', ' data-lx-skip')],
  [
    'rows that a filter hides',
    grid(
      '<tr title="a hidden b"><td>Helmet</td><td>20</td></tr>',
      '<tr hidden="" id="r"><td id="c" data-lx-grid-value="12" colspan="2" data-lx-grid-formula="=A1*2">12 €<table><tr><td>x</td></tr></table></td><th>9</th></tr>',
      '<tr hidden><td>7<td>8<tr><td>Lock</td><td>=</td></tr>',
    ),
    grid(
      '<tr title="a hidden b"><td>Helmet</td><td>20</td></tr>',
      '<tr hidden="" id="r"><td colspan="2"></td><th></th></tr>',
      '<tr hidden><td><td><tr><td>Lock</td><td>=</td></tr>',
    ),
  ],
  [
    'rows that the page’s own script shows',
    '<table><tr hidden><td>More</td></tr></table><table data-lx-grid></table>',
    '<table><tr hidden><td>More</td></tr></table><table data-lx-grid></table>',
  ],
  [
    'a speaker’s notes',
    `<section><p>A</p><div data-lumivex-notes>B</div></section>`,
    '<section><p>A</p></section>',
  ],
])('of %s strangers get what is decided and shown', (_what, stored, seen) => {
  expect(asStrangersSee(stored)).toBe(seen);
});
