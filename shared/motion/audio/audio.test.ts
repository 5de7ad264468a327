/*
 * Checks the way of a script that is read aloud: its text becomes turns, the turns give a cast,
 * and title, source and script become the figure in a page. The turns for the cast come from
 * `scriptToTurns` itself, so a change in how names are read shows there too.
 */
import { expect, it } from 'vitest';
import { audioFigure, clockOf } from './audio-figure.ts';
import { completeCast, scriptToTurns } from './audio-project.ts';

const text = (words: string, speaker: string | null = null) => ({ speaker, text: words });

// The rows mark the border between names and plain sentences. In "The fair is on." two different
// labels stand in five lines, neither on the first line nor repeated, and 2 × 2 is less than 5, so
// it is no dialogue. Ada and ada are one label, hence one voice without a name. Pauses are kept
// between 0.5 and 30 seconds.
it.each([
  ['One\nline.\n\nAnother.', [text('One line.'), text('Another.')]],
  [
    'Ada: Good evening.\nBen: Hello.\nand welcome',
    [text('Good evening.', 'Ada'), text('Hello. and welcome', 'Ben')],
  ],
  ['Ada: One.\n\nada: Two.', [text('One.'), text('Two.')]],
  [
    'We meet at 10:30\nAsk at https://a.test\n\nAda: fine',
    [text('We meet at 10:30 Ask at https://a.test'), text('Ada: fine')],
  ],
  ['Remember three things: water, bread.', [text('Remember three things: water, bread.')]],
  ['Ada Lindqvist: Hello.', [text('Hello.')]],
  ['Note: one.\nTwo.', [text('Note: one. Two.')]],
  [
    'The fair is on.\n\nOne thing is new: a boat.\n\nCome early.\n\nBy the way: it floats.\n\nBye.',
    ['The fair is on.', 'One thing is new: a boat.', 'Come early.', 'By the way: it floats.', 'Bye.'].map(
      (words) => text(words),
    ),
  ],
  [
    'Ada: One.\nTwo.\nThree.\nFour.\nBen: Five.\nSix.\nSeven.\nAda: Eight.',
    [text('One. Two. Three. Four.', 'Ada'), text('Five. Six. Seven.', 'Ben'), text('Eight.', 'Ada')],
  ],
  [
    'Ada: One.\nTwo.\nThree.\nBen: Four.\nFive.\nSix.',
    [text('One. Two. Three.', 'Ada'), text('Four. Five. Six.', 'Ben')],
  ],
  ['One.\\nStill one.', [text('One. Still one.')]],
  [
    '[pause 2]\n[Pause: 1.5 sec]\n[ pause 45 seconds ]\n[pause 0.1s]',
    [2, 1.5, 30, 0.5].map((pause) => ({ pause })),
  ],
  ['[pause]', [text('[pause]')]],
])('the script %j is read as %j', (script, turns) => {
  expect(scriptToTurns(script)).toEqual(turns);
});

it('gives everybody who speaks a voice, the suggested one where there is one', () => {
  // Ada comes first and gets a woman's voice. Cleo is third, and as "robot" is no known voice, the
  // even count of two before her gives a woman's again. The pause and the second "ada" add nobody.
  const turns = scriptToTurns('Ada: a\nBen: b\n[pause 1]\nCleo: c\nada: d');
  expect(
    completeCast(turns, [
      { name: 'ben', voice: 'boy' },
      { name: 'Cleo', voice: 'robot' },
    ]),
  ).toEqual([
    { name: 'Ada', voice: 'woman' },
    { name: 'Ben', voice: 'boy' },
    { name: 'Cleo', voice: 'woman' },
  ]);
});

it('stands in a page with its words, and nothing of them becomes markup', () => {
  // Only the first two letters of `de-AT` choose the word above the transcript, and the line with
  // the pause is left out of it.
  const figure = audioFigure('media/a"b.m4a', '<b>Tides</b>', 'Up.\n[pause 1]\nDown & up.', 'de-AT');
  expect(figure).toContain('&lt;b&gt;Tides');
  expect(figure).toContain('a&quot;b.m4a');
  expect(figure).toContain('<summary>Abschrift</summary><p>Up.</p><p>Down &amp; up.</p>');
  // A script of pauses alone has no words to show, so the whole transcript is dropped.
  expect(audioFigure('a', 'b', '[pause 1]')).not.toContain('details');
  // 3723 seconds are 1 hour, 2 minutes and 3 seconds; minutes get two digits only behind an hour.
  expect([7, 750, 3723].map(clockOf)).toEqual(['0:07', '12:30', '1:02:03']);
});
