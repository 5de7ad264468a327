/*
 * Lets several people write whole new versions of one page before they have heard of each other,
 * hands the changes round, and checks what the shared text then holds. The first and the last test
 * draw from a seeded source whose turn it is, and move a faked clock by hand; the three between
 * them play fixed moves with an exchange after each round. Pages are built from ids, and the ids
 * read back out of the markup are the measure, except where one test compares the markup itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, storyFrom } from './test-people.ts';

/**
 * Two people go on moving the same few lines, slides or rows, before they can know of each other. In the end each stands there once.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(30);
/** Each takes away the one that the other leaves. */
if (SEEDS.length === 30) SEEDS.push(107, 161, 188, 310, 1124, 1126, 1290);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const line = (id: string) => `<p data-lumivex-ele-id="${id}">words of ${id}</p>`;
/**
 * The paragraph inside has an id of its own, such as "k1-p", which idsIn passes over, so a slide
 * counts once.
 */
const slide = (id: string) =>
  `<section data-lumivex-slide="" data-lumivex-ele-id="${id}">${line(`${id}-p`)}</section>`;
const row = (id: string) => `<tr data-lumivex-ele-id="${id}"><td data-lumivex-ele-id="${id}-0">${id}</td></tr>`;
const IDS = ['k1', 'k2', 'k3', 'k4', 'k5'];

test.each([
  ['lines', line, 'main'],
  ['slides', slide, 'main'],
  ['rows', row, 'tbody'],
])('%s that two people go on moving are all there in the end', (_, written, parent) => {
  const page = (ids: readonly string[]) => `<${parent}>\n${ids.map(written).join('\n')}\n</${parent}>`;
  const wrong = SEEDS.flatMap((seed) => {
    const next = storyFrom(seed);
    // The line of every second story is slow.
    const random = (below: number) => {
      if (seed % 2 === 0) vi.setSystemTime(Date.now() + 1000);
      return next(below);
    };
    const { people, deliver, exchangeAtRandom, shared } = meet(['ada', 'ben', 'cid'], page(IDS));
    for (let step = 0; step < 14; step++) {
      vi.setSystemTime(Date.now() + random(150));
      const way = random(10);
      // 0 and 1 let ada or ben move something, 2 to 9 deliver for one of the three. So cid never
      // moves anything here.
      if (way < 2) {
        const ids = idsIn(people[way]!.page);
        const [moved] = ids.splice(random(ids.length), 1);
        // The place is drawn from the shortened list, end included: with k2 taken out of five, 0
        // to 4 are possible, 4 puts it last and 1 puts it back where it was.
        people[way]!.write(page(ids.toSpliced(random(ids.length + 1), 0, moved!)));
      } else deliver(people[random(3)]!, random(2) === 1);
    }
    if (!exchangeAtRandom(random)) return [`SEED=${seed}: they go on correcting each other`];
    // Any order will do, but a missing id and a doubled one both make the list differ from IDS.
    const left = idsIn(shared()).toSorted();
    return String(left) === String(IDS) ? [] : [`SEED=${seed}: ${left} are left`];
  });
  expect(wrong).toEqual([]);
});

test('a line that somebody deletes right after two others have moved it stays away', () => {
  const page = (...ids: string[]) => `<main>\n${ids.map(line).join('\n')}\n</main>`;
  for (const who of [0, 1]) {
    const { people, exchange, shared } = meet(['ada', 'ben'], page('k1', 'k2', 'k3'));
    people[0]!.write(page('k2', 'k1', 'k3'));
    people[1]!.write(page('k2', 'k3', 'k1'));
    exchange();
    people[who]!.write(page('k2', 'k3'));
    exchange();
    expect(idsIn(shared())).toEqual(['k2', 'k3']);
  }
});

test('the lines around one that two people move at once keep their ends', () => {
  const page = (...ids: string[]) => `<main>\n${ids.map(line).join('\n')}\n</main>`;
  const { people, exchange, shared } = meet(['ada', 'ben'], page('k1', 'k2', 'k3', 'k4'));
  people[0]!.write(page('k2', 'k1', 'k3', 'k4'));
  people[1]!.write(page('k2', 'k3', 'k1', 'k4'));
  exchange();
  // Only the line breaks may differ. Comparing the markup shows a lost closing tag, which the ids
  // alone would not.
  expect(shared().replace(/\n/g, '')).toBe(page('k2', 'k3', 'k1', 'k4').replace(/\n/g, ''));
});

test('a line goes with the list that somebody deletes right after two others have moved it', () => {
  const list = (...ids: string[]) => `<ul data-lumivex-ele-id="list">${ids.map(line).join('\n')}</ul>`;
  for (const who of [0, 1]) {
    const { people, exchange, shared } = meet(['ada', 'ben'], `<main>\n${list('k1', 'k2', 'k3')}\n</main>`);
    for (const person of people) person.write(`<main>\n${list('k2', 'k1', 'k3')}\n</main>`);
    exchange();
    people[who]!.write('<main>\n</main>');
    exchange();
    expect(idsIn(shared())).toEqual([]);
  }
});

test('none of a thousand rows is lost that two people sort at once, one of them twice, though each hears of it late', () => {
  const ids = Array.from({ length: 1000 }, (_, at) => at + 1);
  // A fixed shuffle: by 101, rows 1 and 102 both get 41, and the smaller id goes first.
  const sorted = (by: number) => ids.toSorted((a, b) => ((a * 7919) % by) - ((b * 7919) % by) || a - b);
  const page = (order: readonly number[]) => {
    // The formula follows the place and not the row, so a moved row also changes its text: r5 has
    // "=B5*2" at first, and "=B1*2" once it is on top.
    const rows = order.map(
      (id, at) =>
        `<tr data-lumivex-ele-id="r${id}"><td>n${id}</td><td data-lx-grid-formula="=B${at + 1}*2">${id * 2}</td></tr>`,
    );
    return `<section data-lx-sheet-tab=""><table data-lx-grid="" data-lumivex-ele-id="t"><tbody>${rows.join('\n')}</tbody></table></section>`;
  };
  const random = storyFrom(1);
  const { people, deliver, shared } = meet(['ada', 'ben'], page(ids));
  people[0]!.write(page(sorted(101)));
  people[0]!.write(page(sorted(101).reverse()));
  people[1]!.write(page(sorted(97)));
  while (people.some((person) => person.out.length || person.in.length)) {
    vi.setSystemTime(Date.now() + 100);
    deliver(people[random(2)]!, random(2) === 1);
  }
  // The set counts a row once however often it stands there, so this looks for loss alone.
  expect(new Set(shared().match(/(?<=-id=")r\d+(?=")/g)).size).toBe(1000);
}, 60_000);

/**
 * The quote must follow the digit, so "k1-0" is no match. Doubled ids are kept.
 */
function idsIn(text: string): string[] {
  return text.match(/(?<=-id=")k\d(?=")/g) ?? [];
}
