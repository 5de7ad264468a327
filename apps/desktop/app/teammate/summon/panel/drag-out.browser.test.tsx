import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { dragOut } from '../../../../bridges/drag-out.ts';
import { scriptedMine } from '../scripted/scripted-mine.ts';
import { SummonPanel } from './summon-panel.tsx';

// The object hangs on window, so it would outlive the test.
afterEach(() => {
  delete window.lxTeammateSummon;
});

test('a found file is dragged out of the window, and a press without a drag still opens it', async () => {
  const { host, done } = scriptedMine();
  const landed: string[] = [];
  const asked = vi.fn(async (ref: string) => ({
    url: '/teammate-files/7',
    name: `${ref}: a.pdf`,
    type: 'application/pdf',
    size: 7,
  }));
  window.lxTeammateSummon = {
    async dragOut(ref) {
      landed.push(await dragOut(asked(ref)));
      return landed.at(-1)!;
    },
  };
  let taken = '';
  const note = ({ dataTransfer }: DragEvent) => {
    taken = dataTransfer!.getData('DownloadURL');
  };
  document.body.addEventListener('dragstart', note, { once: true });
  await page.viewport(900, 900);
  await render(
    <div style={{ height: 600, position: 'relative' }}>
      <SummonPanel host={host} open onClose={() => {}} />
      <div
        data-testid="folder"
        style={{ position: 'fixed', zIndex: 9999, inset: 'auto 0 0 0', height: 90 }}
        onDragOver={(event) => event.preventDefault()}
      />
    </div>,
  );
  await userEvent.keyboard('lease draft');
  const row = page.getByRole('option', { name: /^Lease draft/ });
  await expect.element(row).toBeVisible();
  await userEvent.dragAndDrop(row, page.getByTestId('folder'));
  // DownloadURL has the form type:name:address, so a colon within the name would split it wrongly.
  // "lease-draft-docx: a.pdf" therefore arrives as "lease-draft-docx_ a.pdf".
  await expect
    .poll(() => taken)
    .toBe(`application/pdf:lease-draft-docx_ a.pdf:${location.origin}/teammate-files/7`);
  await expect.poll(() => landed).toEqual(['copy']);
  await expect.element(page.getByTestId('summon-input')).toHaveFocus();
  expect(done.some(([what]) => what === 'view')).toBe(false);
  await row.click();
  await expect.poll(() => done.at(-1)).toEqual(['view', 'lease-draft-docx']);
  // The plain click asked for a drag as well, and that one ended in "none".
  expect(landed).toEqual(['copy', 'none']);
});
