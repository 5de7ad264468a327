/*
 * Two invented answers go through `tableXlsx` and are read back with the workbook library, to see
 * which columns turn into numbers and which stay text.
 */
import { expect, test } from 'vitest';
import { responsesSchemaFrom } from '#shared/responses/columns.ts';
import { loadWorkbookLibrary } from '../../sheets/workbook-library.ts';
import { tableXlsx } from './table-export.ts';

test('a workbook can add up the orders, and keeps telephone numbers and codes as they were written', async () => {
  const answers = [
    { cakes: '3', price: '12.5', phone: '+47 912 34 567', code: '0150', size: '8', clause: '3.10' },
    { cakes: '', price: '7', phone: '91234567', code: '1200', size: 'large', clause: '3.1' },
  ];
  const rows = answers.map((data, at) => ({
    id: String(at),
    data,
    isTest: false,
    submitterUserId: null,
    submitterUserDisplayName: null,
    submitterCookieId: null,
    createdAt: new Date(0),
    datasetId: 'lds_1',
  }));
  const { body } = await tableXlsx(responsesSchemaFrom(answers, [])!, rows, 'Cakes');
  const { read, utils } = await loadWorkbookLibrary();
  const { Responses } = read(body, { type: 'buffer' }).Sheets;
  const [, ...lines] = utils.sheet_to_json<unknown[]>(Responses!, { header: 1 });
  // The slice leaves out the row number in front and the time of submission at the end.
  expect(lines.map((cells) => cells.slice(1, -1))).toEqual([
    [3, 12.5, '+47 912 34 567', '0150', '8', 3.1],
    ['', 7, '91234567', '1200', 'large', 3.1],
  ]);
  // `clause` is the sixth field, so column G after `#`. Both cells hold 3.1; only the shown text
  // `w` tells 3.10 from it.
  expect([Responses!.G2, Responses!.G3].map((cell) => cell.w)).toEqual(['3.10', '3.1']);
});
