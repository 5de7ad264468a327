// An invitation that collects its guests, and a game for the evening.
import type { StageDemo } from '../steps.ts';
import { chatSteps, responsesSteps } from '../stretches.ts';
import { GAME, INVITATION } from './blocks.ts';
import { makeBlock } from './moves.ts';
import { AMARA, GUESTS } from './people.ts';

/**
 * The game is left out, because makeBlock brings it in later with [...PAGE, 'game'].
 */
const PAGE = ['title', 'agenda', 'coming'];

/**
 * The phone's answer and the table of responses must agree: phoneAns 1 is "Yes", and so is the
 * first row of GUESTS. Before the game is made, the scene goes back to the editor and the
 * responses are cleared. The chips 2, 3 and 1 are the right pictures of GAME's rounds, counted
 * from 1.
 */
export const FUN: StageDemo = {
  id: 'fun',
  caps: ['Say what you need', 'People answer on their phones', 'See the answers', 'Games'],
  blocks: [
    { id: 'title', kind: 'title', text: 'Our team evening' },
    {
      id: 'agenda',
      kind: 'sheet',
      rows: [
        ['18:00', 'Welcome'],
        ['19:00', 'Dinner'],
        ['20:30', 'Games'],
      ],
      formulas: {},
    },
    INVITATION,
    GAME,
  ],
  steps: [
    ...chatSteps(0, 'Make an invitation to our team evening.', PAGE),
    { ms: 1300, cap: 1, published: true, qr: true },
    { ms: 600, phone: true, qr: false },
    { ms: 400, type: { at: 'phone', text: AMARA } },
    { ms: 700, phoneAns: 1 },
    { ms: 1500, phoneSent: true },
    ...responsesSteps(2, GUESTS),
    { ms: 500, cap: 3, scene: 'editor', responses: null, focus: 'coming' },
    ...makeBlock(GAME, 'coming', [...PAGE, 'game']),
    { ms: 900, game: 1, chip: 2 },
    { ms: 900, game: 2, chip: 3 },
    { ms: 900, game: 3, chip: 1 },
    { ms: 3000, board: true },
  ],
};
