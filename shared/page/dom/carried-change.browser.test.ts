/*
 * Checks that a change made in a page as it is shown reaches the page as its file has it. A short
 * notation becomes markup whose ids are the names in it: one live element plays the file, and two
 * parsed ones are what was shown before and after the change. carryChange compares those two,
 * finds their partners in the live one by id and changes it in place, so the tests read the result
 * from there.
 */
import { expect, test } from 'vitest';
import { carryChange, inPage } from './carried-change.ts';
import { elementsHolding } from './id-marks.ts';
import { oneElement } from './one-element.ts';

/** "s[p:one z(two) q:three]": boxes hold others, paragraphs words, and round brackets are marks in a line. */
function markup(told: string): string {
  // The order of the steps counts: a paragraph's words end at the next square or curly bracket, so
  // paragraphs are made while these still stand, and curly ones go last. A bar parts a mark's name
  // from the word before it: "one|z(#)" is "one" and then the mark z, where "onez(#)" would be a
  // mark called onez.
  const id = (name: string) => `data-lumivex-ele-id="${name}"`;
  return told
    .replace(/(\w+):([^\][{}]*)(?=[\][{}])/g, (_, name, words) => `<p ${id(name)}>${words}</p>`)
    .replace(/\|?(\w+)\(/g, (_, name) => `<b ${id(name)}>`)
    .replaceAll(')', '</b>')
    .replace(/(\w+)\[/g, (_, name) => `<div ${id(name)}>`)
    .replaceAll(']', '</div>')
    .replace(/[{}]/g, '');
}

// A row is the file, what was shown, what is shown now, and the file that must come of it. A name
// that the second column has and the first lacks was drawn; one that first turns up in the third
// is new. So in the second row n gets into the file and z does not, as nobody wrote in z. Where
// "drawn" becomes "drawn X", somebody did, and z is kept.
test.each([
  // The script has drawn nothing.
  ['s[{a:one}{b:two}]', 's[{a:one}{b:two}]', 's[{a:one X}{b:two}]', 's[{a:one X}{b:two}]'],
  // A paragraph beside, and Enter.
  ['s[{a:one two}]', 's[{a:one two}{z:drawn}]', 's[{a:one }{n:two}{z:drawn}]', 's[{a:one }{n:two}]'],
  // A card around each.
  [
    's[{a:one two}{b:three}]',
    's[c[{a:one two}]d[{b:three}]]',
    's[c[{a:one }{n:two}]d[{b:three}]]',
    's[{a:one }{n:two}{b:three}]',
  ],
  ['s[{a:one two}{b:three}]', 'c[{a:one two}]', 'c[{a:one }{n:two}]', 's[{a:one }{n:two}{b:three}]'],
  ['s[{a:one two}{b:three}]', 'c[{a:one two}]', 'c[{n:new}{a:one two}]', 's[{n:new}{a:one two}{b:three}]'],
  ['s[{a:one}{b:two}]', 'c[{a:one}]', 'c[]', 's[{b:two}]'],
  // Taken elsewhere.
  ['s[{a:one}{b:two}]t[]', 't[{b:two}]', 't[{b:two X}{n:new}]', 's[{a:one}{b:two X}{n:new}]t[]'],
  ['s[{a:one}{b:two}]t[]', 's[{a:one}]', 's[{a:one}{n:new}]', 's[{a:one}{n:new}{b:two}]t[]'],
  ['m[t[{b:two}]s[]]', 'm[t[]s[{b:two}]]', 'm[s[{b:two}]]', 'm[{b:two}s[]]'],
  // A mark around words.
  ['s[{a:one two}]', 's[{a:one z(two)}]', 's[{a:one z(two) X}]', 's[{a:one two X}]'],
  ['s[{a:one two}]', 's[{a:one z(two)}]', 's[{a:one z(two X)}]', 's[{a:one two X}]'],
  ['s[{a:one two}]', 's[{a:one z(two)}]', 's[{a:one z(tw)}{n:y(o)}]', 's[{a:one tw}{n:o}]'],
  ['s[{a:one two}]', 's[{a:z(one) y(two)}]', 's[{a:z(one) }{n:y(two)}]', 's[{a:one }{n:two}]'],
  // Words of its own.
  ['s[{a:one k() two}]', 's[{a:one k(12) two}]', 's[{a:one k(12) twoX}]', 's[{a:one k() twoX}]'],
  // Into what the script has put in an empty place of the file: the letters stay.
  ['s[{a:one k()}]', 's[{a:one k(12)}]', 's[{a:one k(12X)}]', 's[{a:one k(X)}]'],
  ['s[{a:one}]', 's[{a:one|z(#)}]', 's[{a:one X|z(#)}]', 's[{a:one X}]'],
  ['s[{a:one}{b:two}]', 's[{a:one}{b:two|z(#)}]', 's[{a:onetwo|z(#)}]', 's[{a:onetwo}]'],
  ['s[{a:one}{b:two}]', 's[{a:one}{b:two}{z:drawn}]', 's[{a:one}{z:drawn}]', 's[{a:one}]'],
  ['s[{a:one}]', 's[{a:one}{z:drawn}]', 's[{a:one}{z:drawn X}]', 's[{a:one}{z:drawn X}]'],
  // In another order: what is new stands behind the line before it, and before the first one where there is none.
  [
    's[{a:one}{b:two}{c:three}]',
    's[{c:three}{b:two}{a:one}]',
    's[{c:three}{b:tw}{n:o}{a:one}]',
    's[{a:one}{b:tw}{n:o}{c:three}]',
  ],
  [
    's[{a:one}{b:two}{c:three}]',
    's[{c:three}{b:two}{a:one}]',
    's[{n:new}{c:three}{b:two}{a:one X}]',
    's[{a:one X}{b:two}{n:new}{c:three}]',
  ],
  [
    's[{a:one}{b:two}{c:three}]',
    's[{c:three}{b:two}{a:one}]',
    's[{c:three}{b:twoone}]',
    's[{b:twoone}{c:three}]',
  ],
  [
    's[{a:one}{b:two}{c:three}]',
    's[k[{b:two}]l[{c:three}]j[{a:one}]]',
    's[k[{b:two}{n:new}]l[{c:three}]j[{a:one}]]',
    's[{a:one}{b:two}{n:new}{c:three}]',
  ],
  [
    's[{a:one}{b:two}{c:three}{d:four}]',
    's[{d:four}{c:three}{b:two}{a:one}]',
    's[{c:three}{b:two}{d:four}{a:one}]',
    's[{a:one}{b:two}{d:four}{c:three}]',
  ],
  // In two columns.
  [
    's[l[{a:one}{b:two}{c:three}{d:four}]]',
    's[l[{a:one}{c:three}]r[{b:two}{d:four}]]',
    's[l[{a:one}{n:new}{c:three}]r[{b:two}{m:more}{d:four}]]',
    's[l[{a:one}{n:new}{b:two}{m:more}{c:three}{d:four}]]',
  ],
  [
    's[l[{a:one}{b:two}{c:three}{d:four}]]',
    's[l[{a:one}{b:two}]r[{c:three}{d:four}]]',
    's[l[{a:one}{b:two}{n:new}]r[{c:three}{d:four}{m:more}]]',
    's[l[{a:one}{b:two}{n:new}{c:three}{d:four}{m:more}]]',
  ],
  // Somebody takes lines elsewhere.
  ['m[s[{a:one}{b:two}]t[]]', 'm[s[{a:one}{b:two}]t[]]', 'm[s[{a:one}]t[{b:two}]]', 'm[s[{a:one}]t[{b:two}]]'],
  [
    'm[s[{a:one}{b:two}]t[]]',
    'm[s[{a:one}{b:two}]t[{z:drawn}]]',
    'm[s[{a:one}]t[{b:two}{z:drawn}]]',
    'm[s[{a:one}]t[{b:two}]]',
  ],
  [
    's[{a:one}{b:two}{c:three}]',
    's[{a:one}{z:drawn}{b:two}{c:three}]',
    's[{c:three}{a:one}{z:drawn}{b:two}]',
    's[{c:three}{a:one}{b:two}]',
  ],
  [
    'm[s[{a:one}{b:two}]t[]]',
    'm[s[{a:one}{b:two z(#)}]t[]]',
    'm[s[{a:one}]t[{b:two z(#)}]]',
    'm[s[{a:one}]t[{b:two}]]',
  ],
  // From the file to the screen.
  [
    's[{c:three}{b:two}{a:one}]',
    's[{a:one}{b:two}{c:three}]',
    's[{a:one}{b:two}{n:new}{c:three}]',
    's[{c:three}{b:two}{n:new}{a:one}]',
  ],
  ['s[{a:one z(two)}]', 's[{a:one two}]', 's[{a:one 2}]', 's[{a:one z(2)}]'],
  [
    's[c[{a:one two}]d[{b:three}]]',
    's[{a:one two}{b:three}]',
    's[{a:one }{n:two}{b:three}]',
    's[c[{a:one }{n:two}]d[{b:three}]]',
  ],
  ['s[{a:one}]t[{b:two}]', 's[{a:one}{b:two}]', 's[{a:one}{b:two}{n:new}]', 's[{a:one}]t[{b:two}{n:new}]'],
  ['s[{a:one}{z:drawn}{b:two}]', 's[{a:one}{b:two}]', 's[{b:two}]', 's[{z:drawn}{b:two}]'],
])('%s, shown as %s and then as %s, is %s', (file, before, now, made) => {
  const page = document.createElement('main');
  page.innerHTML = markup(file);
  // Some rows show a root the file lacks, such as c around a: then the change has no partner for
  // the root and goes by the elements inside it.
  const [was, is] = [before, now].map((each) => oneElement(document, markup(each))!);
  // Searches anew at each call, because elements are moved, replaced and removed while the change
  // runs.
  const find = (id: string) => elementsHolding(page, id)[0];
  carryChange(was!, is!, inPage(find));
  expect(page.innerHTML).toBe(markup(made));
});

test('what has gone and comes back as another kind of element is that in the page, without what was drawn in it', () => {
  const page = document.createElement('main');
  page.innerHTML = markup('s[{a:one two}{b:three}]');
  const shown = markup('s[{a:one z(two)}{b:three}]');
  const without = markup('s[{b:three}]');
  // The paragraph a becomes a list item with the same id inside a new list u, so a is known again
  // though its tag differs.
  const listed = shown.replace(/<p([^>]*"a">.*?)<\/p>/, '<ul data-lumivex-ele-id="u"><li$1</li></ul>');
  // Both steps share this object, as it remembers what has left: a as the file had it and as it
  // was shown. With a fresh one for the second step, z would pass for new and its mark would be
  // written.
  const other = inPage((id) => elementsHolding(page, id)[0]);
  for (const [before, now] of [
    [shown, without],
    [without, listed],
  ] as const)
    carryChange(oneElement(document, before)!, oneElement(document, now)!, other);
  // The drawn mark goes, but its word stays: "one two".
  expect(page.innerHTML).toBe(listed.replace(/<\/?b[^>]*>/g, ''));
});

// The file's element starts with an empty alt in each row. An attribute that is the same before
// and now is left as the file has it: the class isn't added, and in the last row alt stays though
// neither shown side has it.
test.each([
  ['img', 'alt="" class="seen"', 'alt="A pot" class="seen"', 'alt="A pot"'],
  ['img', 'src="large.png" alt=""', 'src="large.png" alt="A pot"', 'alt="A pot"'],
  ['p', 'class="seen"', 'class="seen" title="A pot"', 'alt="" title="A pot"'],
])(
  'an %s to which a script has given more (%s) stands in the file once, with what somebody has changed alone',
  (tag, shown, now, saved) => {
    const id = (name: string) => `data-lumivex-ele-id="${name}"`;
    // No end tag is needed: an img has none, and the parser closes a p where the figure ends.
    const figure = (more: string) =>
      oneElement(document, `<figure ${id('f')}><${tag} ${id('a')} ${more}></figure>`)!;
    const there = figure('alt=""');
    carryChange(
      figure(shown),
      figure(now),
      inPage((name) => elementsHolding(there, name)[0]),
      there,
    );
    // This compares the order of attributes too: an added title stands behind the alt that was
    // there.
    expect(there.outerHTML).toBe(figure(saved).outerHTML);
  },
);
