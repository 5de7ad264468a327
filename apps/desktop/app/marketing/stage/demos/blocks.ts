// What stands on the demos' pages, where more than one of them shows it.
import type { StageBlock } from '../steps.ts';
import { LEO, MEI } from './people.ts';

/**
 * The same text serves as the table's last cell, as part of sentences and as a link, so it has to
 * match to the letter.
 */
export const TOTAL = '$438k';

/**
 * Column E holds the sums of its rows: E2 is 62 + 66 + 64 = 192. A changed figure needs new sums
 * in its row, its column and TOTAL.
 */
export const SALES: StageBlock = {
  id: 'sales',
  kind: 'sheet',
  rows: [
    ['', 'Jul', 'Aug', 'Sep', 'Total'],
    ['Café', '62', '66', '64', '192'],
    ['Wholesale', '41', '44', '47', '132'],
    ['Online', '32', '38', '44', '114'],
    ['Total', '135', '148', '155', TOTAL],
  ],
  formulas: { E2: '=SUM(B2:D2)', E3: '=SUM(B3:D3)', E4: '=SUM(B4:D4)', E5: '=SUM(B5:D5)' },
};

/**
 * `right` counts from 0, so in the first round 1 is the carrot.
 */
export const GAME: StageBlock = {
  id: 'game',
  kind: 'game',
  title: 'Odd one out',
  rounds: [
    { pictures: ['apple', 'carrot', 'cherry'], right: 1 },
    { pictures: ['fish', 'shell', 'cat'], right: 2 },
    { pictures: ['umbrella', 'guitar', 'drum'], right: 0 },
  ],
  board: [
    { name: LEO, score: 20, time: '0:41' },
    { name: MEI, score: 30, time: '0:34' },
  ],
};

export const INVITATION: StageBlock = {
  id: 'coming',
  kind: 'form',
  fields: ['Name', 'Will you come?'],
  options: ['Yes', 'No'],
  button: 'Send',
};

/**
 * askForChange replaces this sentence with the longer one.
 */
export const TERM = 'This contract runs for one year.';
export const LONGER_TERM = 'This contract runs for two years.';
