// What has happened before somebody opens the demo: a file has come, a question waits, something went by itself, and the studio's
// people have asked each other things for months.

import type { RequestReading } from '#shared/asks/records/request-reading.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { marks } from '../samples/marks.ts';
import { BEN, DANA, FIRM, MAC, sampleConnections } from './cast.ts';
import { type DemoFile, landUnmade } from './deliver.ts';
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
  [BEN, 'the invoice for February', 'invoice-print', 48],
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
  const offered = (found: readonly Offered[]) => ({
    agent: MAC,
    candidates: found.flatMap(([ref, terms, score]) => rowOf(world, of(ref), terms, score) ?? []),
  });
  const parsed = (query: string): RequestReading => ({
    query,
    kinds: [],
    years: [],
    wantsLatest: false,
    names: [],
    lang: 'en',
  });
  const holt = sampleConnections(world.keys, world.t0).find(({ id }) => id === FIRM)!;
  world.st.received.push(
    receivedAsk(world, BEN, 'the invoice for Haas Ceramics', {
      status: 'OFFERED',
      minutesAgo: 25,
      parsed: parsed('invoice haas ceramics'),
      lists: [
        offered([
          ['invoice-haas', ['Invoice', 'Haas', 'Ceramics'], 0.97],
          ['offer-haas', ['Haas', 'Ceramics'], 0.7],
          ['bicycle', ['bill'], 0.41],
        ]),
      ],
    }),
    receivedAsk(world, 'chiara', 'the minutes of the last team meeting', {
      status: 'SENT',
      minutesAgo: 3 * 60,
      decidedMinutesAgo: 3 * 60 - 1,
      auto: true,
      parsed: parsed('minutes team meeting'),
      lists: [offered([['minutes-team', ['Minutes', 'team', 'meeting'], 0.98]])],
    }),
    // It lies among papers that Ada shares with nobody.
    receivedAsk(world, 'greta', 'your income tax assessment', {
      status: 'OFFERED',
      minutesAgo: 26 * 60,
      parsed: parsed('income tax assessment'),
      lists: [offered([])],
      firm: holt,
    }),
  );
}

/** A file, the words of its name that were asked for, and how sure it is. */
type Offered = readonly [ref: string, terms: string[], score: number];

function rowOf(
  world: World,
  file: LibraryFile | undefined,
  terms: string[],
  score: number,
): OfferCandidate | null {
  if (!file) return null;
  const { ref, name, folder, days } = file;
  const hl = { name: marks(name, terms) };
  return world.candidate({ ref, name, folder, days, score, why: [{ k: 'name', terms }], hl }, world.t0);
}
