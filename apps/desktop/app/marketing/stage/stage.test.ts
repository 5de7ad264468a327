/*
 * Checks the stage without drawing it: how steps become a timeline of phases, what state a phase
 * has, what the "@" menu finds, and how a demo is translated. The later tests go over the real
 * demos and cards, gathered in ALL, and over the language files on disk. A new demo, text or
 * language is therefore held to the same rules once it is in those lists. The texts that need
 * translating aren't listed by hand: localizeDemo is run with a table that notes what it is asked
 * for.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { LOCALES } from '../../core/words/locales.ts';
import { atRows, STAGE_AT_ROWS } from './at-rows.ts';
import { CARD_CHECKS, CARD_DATA, CARD_FORM, CARD_GAME, VYR_CARDS } from './demos/cards.ts';
import { Q3_ASK } from './demos/q3.ts';
import { STAGE_DEMOS } from './demos/stage-demos.ts';
import { localizeDemo, type StageTable } from './localize.ts';
import { STAGE_UI } from './stage-words.ts';
import { stageStateAt, typeInto } from './state.ts';
import type { StageDemo, StageStep } from './steps.ts';
import { uploadSteps } from './stretches.ts';
import { stageChapterAt, stagePhaseIndex, stageTimeline } from './timeline.ts';

/**
 * A new card has to be added here to be checked, and its texts only then count as needed in the
 * tables.
 */
const ALL: StageDemo[] = [
  ...Object.values(STAGE_DEMOS),
  ...Object.values(VYR_CARDS),
  ...[CARD_CHECKS, CARD_DATA, CARD_FORM, CARD_GAME],
];
/**
 * The block's text ends in a space, so that what is typed into it later reads on as a sentence.
 */
const demoOf = (...steps: StageStep[]): StageDemo => ({
  id: 'test',
  caps: [],
  blocks: [{ id: 'words', kind: 'text', text: 'So ' }],
  steps,
});

// A character takes 58 ms until the whole reaches 2800: 48 × 58 = 2784, while 49 would need 2842
// and is cut. Longer texts put more characters into a phase, two each for 74 and three each for
// 100.
test.each([
  [10, 10, 580],
  [48, 24, 2784],
  [49, 25, 2800],
  [74, 37, 2800],
  [100, 34, 2800],
  [0, 0, 0],
])('%i characters are typed in %i phases and %i ms', (count, phases, ms) => {
  const line = stageTimeline(demoOf({ ms: 550, type: { at: 'chat', text: 'é'.repeat(count) } }));
  // One phase is taken off for the start, where nothing is typed yet. The 825 ms after the typing
  // are the step's 550 and half as much again.
  expect([line.phases.length - 1, line.duration]).toEqual([phases, ms + 825]);
  expect(line.phases.at(-1)).toEqual({ at: ms, step: 0, typed: count });
});

test('bringing a file takes 15.3 seconds; the request for the report is one of the long ones', () => {
  expect(stageTimeline(demoOf(...uploadSteps('a.xlsx', 0))).duration).toBe(15_300);
  // Spreading counts characters by code point. 74 is also a row of the table above.
  expect([...Q3_ASK]).toHaveLength(74);
});

test('any time has its phase, and any phase its state', () => {
  const demo = demoOf(
    { ms: 100, cap: 1, type: { at: 'chat', text: 'Hello' } },
    { ms: 100, click: true, sent: 'chat' },
    { ms: 100, cap: 2, type: { at: 'chat', text: 'Again' } },
    { ms: 100, type: { at: 'words', text: 'be it' } },
  );
  const line = stageTimeline(demo);
  // A time before the start falls into the first phase, and one beyond the end into the last.
  // "Hello" has its first letter at exactly 58 ms.
  expect([-5, 0, 58, 1e9].map((time) => stagePhaseIndex(line, time))).toEqual([
    0,
    0,
    1,
    line.phases.length - 1,
  ]);
  // Phase 2 has two letters typed.
  expect(stageStateAt(demo, line, 2)).toMatchObject({ chatDraft: 'He', chatSent: null });
  // A phase past the end gives the last state.
  const end = stageStateAt(demo, line, 999);
  // What is typed into a block goes on from its text: "So " and "be it".
  expect(end).toMatchObject({ chatDraft: 'Again', chatSent: 'Hello', clicks: 1, text: { words: 'So be it' } });
  // The last step has no `cap`, so the chapter stays at 2.
  expect([0, 999].map((phase) => stageChapterAt(demo, line, phase))).toEqual([1, 2]);
  // The "@" and the word are typed in separate steps, and the second adds to the first.
  expect(typeInto(end, 'at', '@', 'quiz').atQ).toBe('@quiz');
});

test('a word behind the "@" finds rows by their own words, and by their labels', () => {
  const label = (key: string): string => (key === 'quiz' ? 'Preguntas · examen' : 'Otro');
  // A bare "@" leaves no word to look for, so all rows come in their order.
  expect(atRows('@')).toEqual(STAGE_AT_ROWS.map(({ key }) => key));
  // "exa" begins the label's second word, so it needs the label. "amen" is found inside a word,
  // but a single letter such as "m" has to begin one.
  expect([
    atRows('@QUI'),
    atRows('exa'),
    atRows('@exa', label),
    atRows('amen', label),
    atRows('m', label),
  ]).toEqual([['quiz'], [], ['quiz'], ['quiz'], []]);
});

test('a demo is told in the visitor’s language, and shows English as the other one', () => {
  const dict = { Wrong: 'Errado', Hello: 'Olá', '@quiz': '@perguntas', '@chart': '@perguntas', id: 'no' };
  const label = (key: string): string => (key === 'quiz' ? 'Perguntas' : 'Outro');
  const demo = {
    id: 'id',
    langs: [{ lang: 'EN' }, { lang: 'ES' }],
    steps: [
      { cursor: 'filter:Wrong', noticeLang: 'Spanish' },
      { cursor: 'up-go', set: { lang: 'Hello' }, ghost: { at: 'id', text: 'Hello' } },
      { type: { at: 'fx', text: 'Hello' } },
      { type: { at: 'at', text: 'quiz' } },
      { type: { at: 'at', text: 'chart' } },
    ],
  };
  // English gives back the very same object, not a copy.
  expect(localizeDemo(demo, { locale: 'en', dict })).toBe(demo);
  // Under `set`, "lang" is the id of a block, so its text is translated and not taken for a badge.
  // "inglês" comes from the runtime's Intl data, not from `dict`. "quiz" becomes "perguntas"
  // because both find the quiz first; the "@" is left off, as it was typed before.
  expect(localizeDemo(demo, { locale: 'pt', dict, label })).toEqual({
    id: 'id',
    langs: [{ lang: 'PT' }, { lang: 'EN' }],
    steps: [
      { cursor: 'filter:Errado', noticeLang: 'inglês' },
      { cursor: 'up-go', set: { lang: 'Olá' }, ghost: { at: 'id', text: 'Olá' } },
      { type: { at: 'fx', text: 'Hello' } },
      { type: { at: 'at', text: 'perguntas' } },
      // It would find the quiz.
      { type: { at: 'at', text: 'chart' } },
    ],
  });
  expect(localizeDemo({ lang: 'EN' }, { locale: 'zh-tw', dict })).toEqual({ lang: 'ZH' });
});

test('what a step points at is on show: its blocks, its links and its pointer’s text', () => {
  for (const demo of ALL) {
    const ids = new Set(demo.blocks.map(({ id }) => id));
    // focus and caret may be absent or null, which the filter below lets pass.
    const named = demo.steps.flatMap(({ show = [], shown = [], focus, caret }) => [
      ...show,
      ...shown,
      focus,
      caret,
    ]);
    expect(named.filter((id) => id && !ids.has(id))).toEqual([]);
    // A step without `cap` is checked against the first caption, so each demo with steps needs at
    // least one.
    expect(demo.steps.every(({ cap = 0 }) => demo.caps[cap])).toBe(true);
  }
});

/** The texts that a table is asked for, but for names, files and what is typed as a command. */
function textsOfStage(): string[] {
  const asked = new Set<string>();
  const dict = new Proxy<StageTable>(
    {},
    {
      // Object.hasOwn asks for the property's descriptor, which lands here. `void` answers
      // undefined, so the text counts as missing and stays English while its name is noted.
      getOwnPropertyDescriptor: (_, text) => void asked.add(String(text)),
    },
  );
  // Any locale but "en" will do; for "en" localizeDemo returns before it looks anything up.
  localizeDemo([ALL, Object.values(STAGE_UI)], { locale: 'xx', dict });
  return [...asked].filter(
    (text) => /\p{L}{2}/u.test(text) && !/^@|\.xlsx$|^(?:Nora Falk|Tomás Rey)$/.test(text),
  );
}

test('every language has all texts of the stage, with the figures that are linked in them', () => {
  const folder = join(import.meta.dirname, '../../i18n/stage');
  const tables = globSync('*.json', { cwd: folder }).map((name) => name.replace('.json', ''));
  // A language without a file fails, and so does a file without a language.
  expect(tables.sort()).toEqual(LOCALES.filter((code) => code !== 'en').sort());
  const texts = textsOfStage().sort();
  // Without a figure `match` gives null, and as strings two nulls are equal. With several, their
  // order counts too.
  const figures = (text: string) => text.match(/\$\d+k/g);
  for (const code of tables) {
    const table = JSON.parse(readFileSync(join(folder, `${code}.json`), 'utf8')) as StageTable;
    // A key too many fails just like one that is missing, so a text changed in a demo has to be
    // changed in each table.
    expect(Object.keys(table).sort(), code).toEqual(texts);
    // Links are found by their text, so a translation must keep "$438k" as it is written. An empty
    // translation is refused as well.
    const changed = Object.entries(table).filter(
      ([text, own]) => !own || String(figures(text)) !== String(figures(own)),
    );
    expect(changed, code).toEqual([]);
  }
});
