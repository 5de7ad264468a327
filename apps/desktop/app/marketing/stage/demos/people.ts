// Who answers, plays and signs in the demos.
import type { StagePlayer, StageResponses } from '../steps.ts';

export const [AMARA, LEO, MEI] = ['Amara', 'Leo', 'Mei'] as const;

export const GAME_BOARD: readonly StagePlayer[] = [
  { name: LEO, score: 30, time: '0:34' },
  { name: MEI, score: 20, time: '0:40' },
];

export const GUESTS: StageResponses = {
  head: ['Name', 'Will you come?'],
  rows: [
    [AMARA, 'Yes'],
    [LEO, 'No'],
    [MEI, 'Yes'],
  ],
  filters: ['Yes', 'No'],
};
