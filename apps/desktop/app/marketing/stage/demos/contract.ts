// A contract that is changed by a word to Vyr, dressed, and signed by both sides.
import type { StageDemo, StageStep } from '../steps.ts';
import { chatSteps } from '../stretches.ts';
import { LONGER_TERM, TERM } from './blocks.ts';
import { askForChange } from './moves.ts';

/**
 * The card about changing a text types this same request.
 */
export const LONGER = 'Make it two years';

/**
 * The chapters follow `cap`, an index into `caps` that stays in force until a later step names
 * another. The design panel opens before the pointer goes to "theme:sage", since the pointer needs
 * something on show to land on. Both sides sign in turn, one signLine for each role.
 */
export const CONTRACT: StageDemo = {
  id: 'contract',
  caps: ['Say what you need', 'Change it with a word', 'Choose how it looks', 'Everyone signs'],
  blocks: [
    { id: 'title', kind: 'title', text: 'Supply contract' },
    { id: 'goods', kind: 'text', text: 'The roastery delivers fresh coffee to the café every Monday.' },
    { id: 'term', kind: 'text', text: TERM },
    { id: 'sign', kind: 'signatures', roles: ['Roastery', 'Café'], names: ['Nora Falk', 'Tomás Rey'] },
  ],
  steps: [
    ...chatSteps(0, 'Write a supply contract for our coffee.', ['title', 'goods', 'term', 'sign']),
    ...askForChange('term', LONGER, LONGER_TERM, 1),
    { ms: 700, cap: 2, focus: 'title', design: true },
    { ms: 600, themeOpt: 'sage', cursor: 'theme:sage' },
    { ms: 900, click: true, theme: 'sage' },
    { ms: 400, design: null, themeOpt: null, cursor: null },
    { ms: 600, cap: 3, focus: 'sign' },
    ...signLine(0),
    ...signLine(1),
    { ms: 2500, cursor: null, sigCheck: 1 },
  ],
};

/**
 * `line` counts from 0 and `signed` is how many have signed, so signLine(1) ends with signed 2.
 */
function signLine(line: number): StageStep[] {
  // The sheet closes with null because 0 is a line too: signSheet 0 means that the first one is
  // open.
  return [
    { ms: 600, cursor: `sig-${line}` },
    { ms: 400, click: true, signSheet: line },
    { ms: 700, cursor: 'sign-go' },
    { ms: 300, click: true },
    { ms: 700, signSheet: null, signed: line + 1, cursor: null },
  ];
}
