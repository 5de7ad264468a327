/*
 * Checks that edits to a script mark just the turns that need recording again, and that the
 * estimated reading time adds up. `recorded` builds a project whose clip keys match its present
 * words, voices and language. The edits in the recording test all start from that one project,
 * which works because each edit returns a new object and leaves the old one as it was.
 */
import { expect, it } from 'vitest';
import { type AudioProject, completeCast, scriptToTurns } from './audio-project.ts';
import { addLineAfter, changedTurns, changeTurn, changeVoice, clipKeys, removeTurn } from './edit-project.ts';
import { estimateSeconds } from './estimate.ts';

const FILE = 'w/Tides/tides.mp3';

/** As it comes back from a recording. */
function recorded(script: string): AudioProject {
  const turns = scriptToTurns(script);
  const project: AudioProject = { v: 1, title: 'Tides', lang: 'en', cast: completeCast(turns), turns };
  return { ...project, clips: clipKeys(project, FILE) };
}

const DIALOGUE = 'Ada: Up.\nBen: Down.\n[pause 1]\nAda: And up.';

// At -1 nobody has spoken yet, so the first speaker gets the line; after turn 3, which is Ada's,
// it goes to Ben.
it.each([
  [DIALOGUE, 3, 'Ben'],
  [DIALOGUE, 1, 'Ada'],
  [DIALOGUE, -1, 'Ada'],
  ['One.\n\nTwo.', 1, null],
  ['[pause 2]', 0, null],
])('in %j the line after turn %i is for %s', (script, index, speaker) => {
  const { turns, clips } = addLineAfter(recorded(script), index);
  expect(turns[index + 1]).toEqual({ speaker, text: '' });
  expect(clips).toHaveLength(turns.length);
});

it('records only what has changed since', () => {
  const project = recorded(DIALOGUE);
  expect(changedTurns(project)).toEqual([false, false, false, false]);
  expect(changedTurns({ ...project, clips: undefined })).toEqual([true, true, false, true]);
  // Keys are made from the text put on one line, so outer spaces and line breaks don't count as a
  // change.
  expect(changedTurns(changeTurn(project, 1, { speaker: 'Ben', text: ' Down.\n' }))[1]).toBe(false);
  expect(changedTurns(changeTurn(project, 1, { speaker: 'Ben', text: 'Deep down.' }))).toEqual([
    ...[false, true, false, false],
  ]);
  expect(changedTurns(changeVoice(project, 'Ada', 'girl'))).toEqual([true, false, false, true]);
  expect(changedTurns({ ...project, lang: 'de' })).toEqual([true, true, false, true]);
  // A new line and one less: each other turn keeps what was recorded of it.
  expect(changedTurns(addLineAfter(project, 0))).toEqual([false, true, false, false, false]);
  expect(changedTurns(removeTurn(project, 0))).toEqual([false, false, false]);
});

// 24 words at the usual 2.4 a second make 10, with 1 of pause and 0.35 between two turns 11.35, so
// 11.
it.each([
  [`${'word '.repeat(12)}\n\n[pause 1]\n\n${'word '.repeat(12)}`, 'xx', 11],
  ['[pause 5]', 'en', null],
  ['潮が満ち、そして引く。', 'ja-JP', 1],
])('%j takes as long as it takes', (script, lang, seconds) => {
  expect(estimateSeconds(scriptToTurns(script), lang)).toBe(seconds);
});
