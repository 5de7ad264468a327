import { expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, type Person, storyFrom } from './test-people.ts';

// One person writes lines at the end of a paragraph, a second joins the next paragraph to it, and a third is writing there.
// However their changes meet, no word is left outside the paragraphs.
// `VITE_SEED=17 npx vitest run --project node joining-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(150);

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
const PAGE = `<section>\n${['one', 'two', 'six', 'ten'].map((word) => paragraph(word, `base ${word}`)).join('\n')}\n</section>`;

function play(seed: number): string[] {
  const random = storyFrom(seed);
  const { people, deliver, exchange, shared } = meet(['ada', 'ben', 'cleo'], PAGE);
  const [ada, ben, cleo] = people as [Person, Person, Person];
  let line = 'two';
  const lines = [...'alpha|beta|gamma'];
  const inside = [...' delta'];
  const steps = [
    () => {
      const key = lines.shift();
      const next = `new${lines.length}`;
      const end = new RegExp(`(<p data-lumivex-ele-id="${line}">[^<]*)</p>`);
      if (!key || !end.test(ada.page)) return;
      ada.write(ada.page.replace(end, `$1${key === '|' ? `</p>\n${paragraph(next, '')}` : `${key}</p>`}`));
      if (key === '|') line = next;
    },
    () => ben.write(ben.page.replace(/<\/p>\s*<p data-lumivex-ele-id="six">/, '')),
    () => {
      const key = inside.shift();
      if (key) cleo.write(cleo.page.replace(/base six[ a-z]*?(?=<)/, (words) => words + key));
    },
  ];
  const joinAt = 5 + random(20);
  for (let step = 0; step < 80; step++) {
    if (step === joinAt) steps[1]!();
    else if (random(3) === 0) steps[random(2) * 2]!();
    else deliver(people[random(3)]!, random(2) === 0);
  }
  exchange(() => random(2) === 0);
  const text = shared();
  if (SEEDS.length === 1) console.log(text);
  // A paragraph needs no end where the next one begins.
  const loose = text.replace(/<p [^<]*(?:<\/p>|(?=<))|<\/?section>/g, '').trim();
  return [
    ...people.flatMap(({ page }, who) => (page === text ? [] : [`page ${who} differs`])),
    ...(loose ? [`outside any paragraph: "${loose}"`] : []),
  ];
}

test('whoever joins paragraphs below somebody who writes, no word is left outside the paragraphs', () => {
  const wrong = SEEDS.flatMap((seed) => play(seed).map((problem) => `SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});
