// Whoever takes something back, or does it again, and types on, finds the words in the file: where they would have stood without that.
import { beforeAll, expect, test } from 'vitest';
import { DECK, DOC, type Kind, key, PAGES, type Step, TEXT, taken, tool, type } from './test-acts.ts';
import { clock, closePages, openFor, openWindows, room, Story, writers } from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

// Plays the same steps in separate runs and compares the files that come out. `play` opens a fresh
// page for one writer, performs the steps, types "now" and returns the room's text without its
// ids. A run that ends in undo only has to contain "now". A run that undoes and redoes must equal
// the run that did neither, so `play` has to give the same text for the same steps.
beforeAll(openWindows, 120_000);

/** Ids are drawn anew with each opening. */
let openings = 200_000;

async function play(kind: Kind, steps: readonly Step[]): Promise<string> {
  const story = new Story(1, kind as 'doc');
  const [anna] = writers as [TestWriter];
  await openFor([anna], story, ++openings, PAGES[kind](story));
  for (const step of [...steps, ...type('now')]) {
    step(anna);
    await clock.pass(1200);
  }
  await clock.pass(5000);
  await closePages();
  // Ids can differ from one opening to the next, so they are cut out, along with the `for` and
  // `name` attributes; otherwise two runs with equal words and tags would still compare as
  // different.
  return room.text.replace(
    / (?:data-lumivex-ele-id|data-lx-field-id|data-lx-fn(?:-note)?|id|name|for)="[^"]*"/g,
    '',
  );
}

const undo = key('z', { ctrlKey: true });
const redo = key('y', { ctrlKey: true });
const IN_BOTH = [
  'a numbered list',
  'a list of lines beside a list',
  'a heading',
  'code',
  'bold',
  'a rule',
  'a table',
  'a picture',
  'a box of text',
  'an equation',
  'pasted paragraphs',
  'a line parted',
  'a line joined',
  'a row less',
];
/**
 * The first part gives 14 cases for doc and 13 for web, which goes without code; three for doc and
 * one for web follow, 31 in all.
 */
const CASES: [Kind, string, Step[]][] = [
  ...(['doc', 'web'] as const).flatMap((kind) =>
    IN_BOTH.filter((name) => kind === 'doc' || name !== 'code').map((name): [Kind, string, Step[]] => [
      kind,
      name,
      TEXT[name]!,
    ]),
  ),
  ...['columns', 'a footnote', 'a caption'].map((name): [Kind, string, Step[]] => ['doc', name, DOC[name]!]),
  // A press selects a line of a web page without opening it.
  ['web', 'a list of a line that was pressed', [taken('line'), tool('insertOrderedList')]],
];

test('whoever does a new slide again writes in its title', async () => {
  const steps = DECK['another slide']!;
  expect(await play('deck', [...steps, undo, redo])).toBe(await play('deck', steps));
}, 60_000);

test.each(CASES)(
  'in a %s page, typing goes on after %s was taken back, and made again',
  async (kind, _, steps) => {
    expect(await play(kind, [...steps, undo]), 'taken back').toContain('now');
    const without = await play(kind, steps);
    expect(without).toContain('now');
    expect(await play(kind, [...steps, undo, redo]), 'made again').toBe(without);
  },
  60_000,
);
