// A safety page that asks back: written with Vyr, translated, answered on a phone.
import type { StageDemo } from '../steps.ts';
import { chatSteps, responsesSteps } from '../stretches.ts';
import { makeBlock, writeOn } from './moves.ts';
import { AMARA, LEO, MEI } from './people.ts';

/**
 * The film and the quiz are left out; makeBlock adds them one after the other.
 */
const PAGE = ['title', 'purge', 'wipe', 'cool'];
/**
 * Shared by the items, the film, the quiz and the answers, so that one wording, and one
 * translation, serves them all.
 */
const [PURGE, WIPE, COOL] = [
  'Let out some steam first.',
  'Wipe the nozzle.',
  'Let the machine cool down.',
] as const;

/**
 * The quiz's `right` counts from 0 and phoneAns from 1, so right 1 and phoneAns 2 both mean PURGE,
 * which the responses mark as "Right". The quiz is made below the film, so the film has to be on
 * the page first. vframe runs to 2, the last of three lines. "ES" and "Spanish" are the exact
 * values that localize.ts swaps for the visitor's languages; spelled otherwise they would stay as
 * they are.
 */
export const SAFETY: StageDemo = {
  id: 'safety',
  langs: [{ lang: 'EN' }, { lang: 'ES' }],
  caps: [
    'Say what you need',
    'Vyr writes on, Tab takes it',
    'People answer on their phones',
    'See the answers',
  ],
  blocks: [
    { id: 'title', kind: 'title', text: 'Coffee machine: safety' },
    { id: 'purge', kind: 'item', text: PURGE },
    { id: 'wipe', kind: 'item', text: WIPE },
    { id: 'cool', kind: 'item', text: '' },
    { id: 'film', kind: 'film', lines: [PURGE, WIPE, COOL] },
    { id: 'quiz', kind: 'quiz', question: 'What comes first?', options: [WIPE, PURGE, COOL], right: 1 },
  ],
  steps: [
    ...chatSteps(0, 'Write a safety page for our coffee machine, with a quiz.', PAGE),
    ...writeOn('cool', COOL, 1),
    ...makeBlock({ id: 'film', kind: 'film' }, 'cool', [...PAGE, 'film']),
    { ms: 800, playing: true },
    { ms: 800, vframe: 1 },
    { ms: 800, vframe: 2 },
    { ms: 200, playing: false },
    ...makeBlock({ id: 'quiz', kind: 'quiz' }, 'film', [...PAGE, 'film', 'quiz']),
    { ms: 1800, notice: 'Translated', noticeLang: 'Spanish' },
    { ms: 600, cap: 2, notice: null, noticeLang: null, published: true, phone: true },
    { ms: 500, type: { at: 'phone', text: AMARA } },
    { ms: 900, phoneAns: 2 },
    { ms: 1600, phoneSent: true },
    ...responsesSteps(3, {
      head: ['Name', 'What comes first?', 'Result'],
      rows: [
        [AMARA, PURGE, 'Right'],
        [LEO, WIPE, 'Wrong'],
        [MEI, PURGE, 'Right'],
      ],
      filters: ['Right', 'Wrong'],
    }),
    { ms: 700, cursor: 'filter:Wrong' },
    { ms: 2000, click: true, filter: 'Wrong' },
  ],
};
