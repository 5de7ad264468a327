import { expect, test } from 'vitest';
import { settleDocumentOffline } from '../settle/settle-document.ts';
import { editStep } from './edit-apart.ts';

const ROWS = Array.from(
  { length: 2000 },
  (_, at) => `<tr><td>Item ${at}</td><td>${at}</td><td data-lx-grid-formula="=B${at + 1}*2">0</td></tr>`,
);

test('the program goes on with its other work while a long sheet is worked out after an edit', async () => {
  const before = `<table data-lx-grid>${ROWS.join('')}</table>`;
  const after = before.replace('<td>7</td>', '<td>9</td>');
  /** Of this thread alone: a busy machine changes little. */
  const workOf = async <Result>(step: () => Promise<Result>) => {
    const began = process.threadCpuUsage();
    const result = await step();
    const { user, system } = process.threadCpuUsage(began);
    return { result, work: user + system };
  };
  const here = await workOf(() => settleDocumentOffline(before, after));
  const apart = await workOf(() => editStep('settle', [before, after]));
  expect(apart.result).toEqual(here.result);
  expect(apart.result.html).toContain('>18</td>');
  expect(apart.work).toBeLessThan(here.work / 3);
});
