// A chat of 500 messages that Ada has had over half a year, for seeing how the program does with a long one. It is written as a
// whole: played step by step it would keep the service waiting.
import { randomUUID } from 'node:crypto';
import { ChatFiles, type ChatMessageRecord } from '../../desktop/main/chat/chat-files.ts';
import { newThreadRow } from '../../desktop/main/chat/threads.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';

const EXCHANGES = 250;
const DAY = 24 * 3600_000;
/**
 * The exchanges are 0.7 days apart, so the last of the 250 comes 249 × 0.7 = 174.3 days after the
 * first, about 16 days ago. More exchanges or wider gaps must stay under these 190 days, or
 * messages get dates in the future.
 */
const DAYS_AGO = 190;

const THINGS = [
  ...['tents', 'tables', 'chairs', 'posters', 'lanterns', 'the stage', 'the coffee machine', 'power lines'],
  ...['the boat trips', 'the raffle', 'parking', 'the choir', 'the children’s corner', 'waste bins'],
  ...['the first-aid tent', 'the tombola', 'the grill', 'ticket sales', 'the cloakroom', 'insurance'],
];
const PEOPLE = ['Ben', 'Chiara', 'the harbour master', 'the school', 'the fire brigade'];

type Exchange = (thing: string, who: string, n: number) => [question: string, answer: string];

const EXCHANGED: Exchange[] = [
  (thing, who) => [
    `Who takes care of ${thing}?`,
    `**${first(who)}** does, since the meeting in March. There is nothing about ${thing} in the plan yet, so I would put it there.`,
  ],
  (thing, _, n) => [
    `What do we pay for ${thing}?`,
    `| | Last year | This year |\n|---|---:|---:|\n| ${first(thing)} | ${n * 7 + 40} € | ${n * 8 + 45} € |\n| Delivery | 35 € | 40 € |\n\nThat is a little more than last year.`,
  ],
  (thing, who) => [
    `Write two lines to ${who} about ${thing}`,
    `> Good morning! Could you tell us by Friday what you need for ${thing}?\n> We will bring it along on Saturday at eight.`,
  ],
  (thing, who) => [
    `What is still open with ${thing}?`,
    `Three things:\n\n1. Ask ${who} for the keys\n2. Measure the place at the pier\n3. Tell the neighbours\n\nThe first one is the most urgent.`,
  ],
  (thing, _, n) => [
    `How many people can we serve with ${thing}?`,
    `If each takes $t = ${(n % 7) + 2}$ minutes, then in three hours it is $$\\frac{3 \\cdot 60}{t} \\approx ${Math.round(180 / ((n % 7) + 2))}$$ people at one place.`,
  ],
];

export async function writeLongChat(store: LocalStore, userId: string): Promise<void> {
  const files = new ChatFiles(store, () => userId);
  const messages: ChatMessageRecord[] = [];
  const begun = Date.now() - DAYS_AGO * DAY;
  for (let n = 0; n < EXCHANGES; n++) {
    const exchange = EXCHANGED[n % EXCHANGED.length]!;
    // The step of 7 has no common factor with the 20 things, so all of them come up before one
    // repeats; a list of another length has to keep to this, or some entries are left out. For n =
    // 2 the third exchange is about `the first-aid tent` and goes to `Chiara`.
    const said = exchange(THINGS[(n * 7) % THINGS.length]!, PEOPLE[(n * 3) % PEOPLE.length]!, n);
    const createdAt = begun + n * 0.7 * DAY;
    // `at` is 0 for the question and 1 for the answer, which so comes four seconds later.
    for (const [at, content] of said.entries())
      messages.push({
        id: randomUUID(),
        role: at ? 'assistant' : 'user',
        content,
        status: 'complete',
        createdAt: createdAt + at * 4000,
      });
  }
  const row = newThreadRow(userId, 'The spring fair from the first idea on', messages.at(-1)!.createdAt);
  // The messages go in with a single change of the thread, whose row already carries the time of
  // the last one.
  await files.mutateThread(row.publicId, (_, file) => void file.messages.push(...messages), row);
}

/**
 * The text must not be empty, as its first character is read without a check.
 */
function first(words: string): string {
  return words[0]!.toUpperCase() + words.slice(1);
}
