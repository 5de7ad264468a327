// What has happened before somebody opens the demo: a file has come, a question waits, something went by itself, and the studio's
// people have asked each other things for months.

import { BEN, DANA, MAC, ME } from './cast.ts';
import { type DemoFile, landUnmade } from './deliver.ts';
import { findInLibrary } from './find-in-library.ts';
import { receivedAsk, sentAsk } from './make-asks.ts';
import { sampleBytes } from './sample-bytes.ts';
import type { LibraryFile, World } from './world.ts';

const DAY = 24 * 60;
/** As long as a small document is once it is sealed. */
const PAPER_BYTES = 70_000;

/** Whom Ada has asked for what, and how many days ago; by the library's ref. */
const ASKED: readonly [ownerId: string, text: string, ref: string, days: number][] = [
  [BEN, 'the floor plan of the second floor', 'floor-plan', 0.1],
  ['chiara', 'the signs for the ferry landing', 'ferry-signs', 2],
  [BEN, 'who has the key of the cellar', 'keys', 5],
  ['chiara', 'the colours for Haas Ceramics', 'colours-haas', 9],
  [DANA, 'the holidays of this year', 'holidays', 12],
  [BEN, 'the invoice from Nordlicht Print', 'invoice-print', 19],
  ['chiara', 'the budget of the spring fair', 'budget-fair', 26],
  [BEN, 'the electricity bill of the studio', 'electricity-studio', 33],
  [DANA, 'the rules for travelling', 'travel-rules', 41],
  [BEN, 'the invoice for the posters in March', 'invoice-print', 48],
  ['chiara', 'the offer for the spring fair', 'offer-fair', 55],
  [BEN, 'the parking agreement', 'parking', 63],
  [BEN, 'the internet contract', 'internet-studio', 74],
];

export function firstStory(world: World, library: readonly LibraryFile[]): void {
  const of = (ref: string) => library.find((file) => file.ref === ref);
  for (const [ownerId, text, ref, days] of ASKED) {
    const file = of(ref);
    if (!file) continue;
    const ask = sentAsk(world, text, [ownerId], { minutesAgo: days * DAY });
    const target = ask.targets[0]!;
    landUnmade(world, ask, target, PAPER_BYTES, (): Promise<DemoFile> => sampleBytes(world, file));
    target.decidedAt = new Date(Date.parse(ask.createdAt) + 60_000).toISOString();
    world.st.sent.push(ask);
  }
  const mine = library.filter(({ owner }) => owner === ME);
  const lists = (text: string, most: number) => [
    { agent: MAC, candidates: candidatesFor(world, text, mine, most) },
  ];
  const invoice = 'the invoice for Haas Ceramics';
  const minutes = 'the minutes of the last team meeting';
  world.st.received.push(
    receivedAsk(world, BEN, invoice, { status: 'OFFERED', minutesAgo: 25, lists: lists(invoice, 3) }),
    receivedAsk(world, 'chiara', minutes, {
      status: 'SENT',
      minutesAgo: 3 * 60,
      decidedMinutesAgo: 3 * 60 - 1,
      auto: true,
      lists: lists(minutes, 1),
    }),
  );
}

/** What a computer offers for the words, out of these files. */
export function candidatesFor(world: World, text: string, files: readonly LibraryFile[], most: number) {
  return findInLibrary(text, files, world.now())
    .slice(0, most)
    .map(({ file, score, why, snippet, hl }) =>
      world.candidate(
        {
          ref: file.ref,
          name: file.name,
          folder: file.folder,
          days: file.days,
          score,
          why,
          snippet,
          hl,
          ...(file.sensitive && { sensitive: file.sensitive }),
        },
        world.now(),
      ),
    );
}
