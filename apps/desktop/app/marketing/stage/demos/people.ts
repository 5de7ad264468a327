// Who answers in the demos.
import type { StageResponses } from '../steps.ts';

/**
 * `as const` keeps the three names as literal types and the tuple's length known.
 */
export const [AMARA, LEO, MEI] = ['Amara', 'Leo', 'Mei'] as const;

/**
 * Each filter is an answer found in the rows.
 */
export const GUESTS: StageResponses = {
  head: ['Name', 'Will you come?'],
  rows: [
    [AMARA, 'Yes'],
    [LEO, 'No'],
    [MEI, 'Yes'],
  ],
  filters: ['Yes', 'No'],
};
