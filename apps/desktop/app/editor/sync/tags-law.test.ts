/*
 * Lets two people change the same page before they hear of each other, and checks that the shared
 * text and both of their pages survive the merge. The first test goes through every combination of
 * element, attributes, place, foreign change and lost connection, and looks for pieces of tags
 * among the words. The other two each tell one story in which something deleted must not leave a
 * part behind. All of them start from one page through `meet`, write whole pages, and let messages
 * arrive only with `exchange`.
 */
import { expect, test } from 'vitest';
import { meet } from './test-people.ts';

/**
 * Begins with a space, so it can follow a tag name or another attribute directly.
 */
const id = (name: string) => ` data-lumivex-ele-id="${name}"`;
const document = (lines: string[]) => `<main${id('m')}>\n${lines.join('\n')}\n</main>`;
const sheet = (rows: string[]) =>
  `<article${id('a')} data-lx-visual="sheet@v1" data-lx-sheet=""><section${id('s')} data-lx-sheet-tab=""><table${id('t')} data-lx-grid=""><tbody${id('b')}>\n${rows.join('\n')}\n</tbody></table></section></article>`;

/**
 * Five elements, of which the tests change 1 and 3, so there is always a neighbour on both sides.
 * Deleting all around 1 takes 0 to 2, and around 3 takes 2 to 4.
 */
const PLACES = [0, 1, 2, 3, 4];
const paragraph = (at: number) => `<p${id(`p${at}`)} style="color: green">line ${at}</p>`;
const picture = (at: number) => `<figure${id(`f${at}`)}><img${id(`i${at}`)} src="a.png"></figure>`;
const row = (at: number) =>
  `<tr${id(`r${at}`)}><td${id(`a${at}`)}>${at}0</td><td${id(`b${at}`)} style="color: green">${at}1</td><td${id(`c${at}`)}>${at}2</td></tr>`;

/** What others do with an element, or beside it, before they can know of what it has got. */
const MEANWHILE: Record<string, (all: string[], at: number) => string[]> = {
  'deletes it': (all, at) => all.toSpliced(at, 1),
  'deletes all around it': (all, at) => all.toSpliced(at - 1, 3),
  'moves it up': (all, at) => [all[at]!, ...all.toSpliced(at, 1)],
  'moves it down': (all, at) => [...all.toSpliced(at, 1), all[at]!],
  'turns all around': (all) => all.toReversed(),
  'sorts the last to the top': (all) => [...all.slice(3), ...all.slice(0, 3)],
  'puts another in front of it': (all, at) => all.toSpliced(at, 0, all[at]!.replace(/(?<=-ele-id=")/g, 'n')),
  'makes another of it': (all, at) => all.with(at, `<h2${id('h')}>other</h2>`),
};

/**
 * Each begins with a space, as it is put right before the end of a start tag. Each also has a
 * class, num or title, by which the test finds the words to replace with 448.
 */
const GIVEN = [
  ' class="one"',
  ' data-lx-grid-num="" class="one"',
  ' data-lx-grid-formula="=B7*C7" data-lx-grid-num=""',
  ' width="20" class="one" title="two"',
];

test.each([
  ['paragraph', document, paragraph, /<p[^<>]*/],
  ['picture', document, picture, /<img[^<>]*/],
  ['cell', sheet, row, /<td[^<>]*style[^<>]*/],
] as const)(
  'what a %s gets is never read as words, whatever somebody else does with it meanwhile',
  (_, page, element, tag) => {
    const all = PLACES.map(element);
    for (const [what, change] of Object.entries(MEANWHILE)) {
      for (const given of GIVEN)
        for (const words of [null, '448'])
          for (const at of [1, 3])
            for (const away of [null, 0, 1]) {
              const { people, exchange, cutOff, comeBack, shared } = meet(['ada', 'ben'], page(all));
              const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
              // Cut off before anything is written, so the change stays in that person's own
              // window until `comeBack`.
              if (away !== null) cutOff(people[away]!);
              const tagged = all[at]!.replace(tag, (start) => start + given);
              ada.write(
                page(
                  all.with(
                    at,
                    words ? tagged.replace(/(?<=(?:class|num|title)="[^<>]*>)[^<>]+/, words) : tagged,
                  ),
                ),
              );
              // Made from `all`, not from Ada's page, so Ben's change knows nothing of her
              // attributes.
              ben.write(page(change(all, at)));
              exchange();
              if (away !== null) comeBack(people[away]!);
              // Once more, for whatever the one who came back has to send.
              exchange();
              // With whole tags taken out, only words are left, and none of the words used here
              // has such a character. One that remains comes from a torn tag.
              for (const now of [shared(), ada.page, ben.page])
                expect(
                  now.replace(/<[a-z/][^<>]*>/g, ''),
                  `somebody ${what}: ${given}, ${at}, ${away}`,
                ).not.toMatch(/[<>="]/);
            }
    }
  },
);

test('what ends as the id of a new element does goes with that, when whoever has put it in takes it out again', () => {
  const all = PLACES.map(picture);
  const { people, exchange, shared } = meet(['ada', 'ben'], document(all));
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  const added = picture(7).replace('"i7"', '"i-7"');
  // Ada has to get the new picture first, so that she can change it while Ben takes it out.
  ben.write(document([added, ...all]));
  exchange();
  // The id and the new attribute both end in 7 and a quote, so the same text also results from
  // putting the addition in before the 7 of the id, inside what Ben deletes.
  ada.write(document([added.replace('"i-7"', '"i-7" width="7"'), ...all]));
  ben.write(document(all));
  exchange();
  expect([shared(), ada.page, ben.page]).toEqual(Array(3).fill(document(all)));
});

test('a row whose formula was only corrected goes with all that is in it, when the one in front of it comes back with a word', () => {
  const rows = (prices: Record<string, string>) =>
    sheet(
      Object.entries(prices).map(
        ([name, price], at) =>
          `<tr${id(name)}><td${id(`${name}p`)} data-lx-grid-num="">${price}</td><td${id(`${name}f`)} data-lx-grid-formula="=A${at + 1}*2" data-lx-grid-num="">4</td></tr>`,
      ),
    );
  const { people, exchange, cutOff, comeBack, shared } = meet(['ada', 'ben'], rows({ a: '2', b: '2', c: '2' }));
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  cutOff(ben);
  ben.write(rows({ a: '2', b: '88', c: '2' }));
  // Formulas go by position: without b, row c moves from third to second, and its formula turns
  // from =A3*2 into =A2*2. The next write then deletes c.
  ada.write(rows({ a: '2', c: '2' }));
  ada.write(rows({ a: '2' }));
  // No exchange has run yet, so the service gets Ada's deletions only after Ben is back.
  comeBack(ben);
  exchange();
  expect([ada.page, ben.page]).toEqual([shared(), shared()]);
  // Here a tag counts as whole only if its quotes pair up.
  expect(shared().replace(/<[a-z/](?:[^<>"]|"[^"]*")*>/g, ' ')).not.toMatch(/[<>="]/);
  expect(shared()).not.toContain(id('c'));
});
