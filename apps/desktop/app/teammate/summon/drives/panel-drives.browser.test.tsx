/*
 * Runs the whole panel in a browser against a scripted host, from the offer of a drive to a press
 * that is done late. Opening fails while `isBack` is false; the panel must keep that press, say
 * so, and repeat it by itself once a search result tells that the drive is back. The steps build
 * on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { sampleRow } from '../scripted/sample-rows.ts';
import { scriptedMine } from '../scripted/scripted-mine.ts';

test('a file that was pressed while its drive was away opens once that is back', async () => {
  const away = sampleRow('Lease.pdf', 'STICK', { drive: 'STICK', away: true });
  const rows = [away, sampleRow('Lease draft.docx', 'Documents')];
  const { host, mine, more, done } = scriptedMine(rows);
  const opened: string[] = [];
  let isBack = false;
  mine.view = async (ref) => {
    // The code is what counts: a press is kept for DRIVE_OFFLINE only.
    if (!isBack) throw Object.assign(new Error('DRIVE_OFFLINE (409)'), { code: 'DRIVE_OFFLINE' });
    opened.push(ref);
  };
  const answers: unknown[] = [];
  mine.answerDrive = async (...given) => void answers.push(given);
  more.drives = { offer: { name: 'EOS', card: true, encrypted: false } };
  await render(
    <>
      <SummonPanel host={host} open home onClose={() => {}} />
      <NoticeHost />
    </>,
  );
  await page.getByTestId('summon-input').fill('lease');
  await page.getByRole('button', { name: 'Always search cards' }).click();
  // True goes along because the offer is for a card.
  expect(answers).toEqual([['always', true]]);

  await page.getByRole('button', { name: 'STICK' }).click();
  // The draft lies on the computer, so picking STICK must remove it.
  await expect.element(page.getByRole('option', { name: /draft/ })).not.toBeInTheDocument();
  await userEvent.click(page.getByRole('option', { name: /Lease.pdf/ }));
  await expect.element(page.getByText('Lease.pdf opens once STICK is connected.')).toBeVisible();
  expect(opened).toEqual([]);
  isBack = true;
  more.drives = { back: ['STICK'] };
  // The result is told under the number of the panel's latest search.
  const [, , seq] = done.findLast(([what]) => what === 'search')!;
  const result = await mine.search('lease', seq as number);
  host.tell({ type: 'mine-results', result: { ...result, stage: 'refined' } });
  await expect.poll(() => opened).toEqual([away.ref]);
});
