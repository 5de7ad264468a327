// The small dialogs of the document editor hand over what was chosen, and nothing else.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { chipFiles, PlaceDialog, PlaceholderDialog } from './chip-dialogs.tsx';
import { DocumentDialog } from './document-dialogs.tsx';
import { BorderDialog, ListStartDialog } from './paragraph-dialogs.tsx';
import { WatermarkDialog } from './watermark-dialog.tsx';

// Each test looks for its dialog in the one shared document, so a dialog left mounted from the
// test before would also match a query such as the Apply button.
afterEach(() => cleanup());

// Closing does nothing here, so one dialog stays up through all three hand-overs: the untouched
// draft, then a preset, then the removal. Blanks alone must turn Apply off, while Remove still
// works because it doesn't depend on the field.
test('a watermark begins as a draft, takes a preset or any words, and can be taken away', async () => {
  const onApply = vi.fn();
  const screen = await render(<WatermarkDialog t={t} onClose={() => {}} onApply={onApply} />);
  const apply = screen.getByRole('button', { name: 'Apply' });
  const field = screen.getByRole('textbox');
  // The focus may arrive after the first render, so this waits for it instead of looking once.
  await expect.poll(() => document.activeElement).toBe(field.element());
  await apply.click();
  await screen.getByRole('button', { name: 'SAMPLE' }).click();
  await apply.click();
  await field.fill('   ');
  expect((apply.element() as HTMLButtonElement).disabled).toBe(true);
  await screen.getByRole('button', { name: 'Remove' }).click();
  // Removal is told as an empty text, so the receiver has to take '' as "no watermark" and not as
  // a missing value.
  expect(onApply.mock.calls).toEqual([['DRAFT'], ['SAMPLE'], ['']]);
});

test('a place needs a name', async () => {
  const onPlace = vi.fn();
  await render(<PlaceDialog t={t} onClose={() => {}} onPick={onPlace} />);
  // The keys typed next go to whatever has the focus, so they must wait until the field has it.
  await expect.poll(() => document.activeElement?.localName).toBe('input');
  // The first Enter meets an empty field and the second a single blank, and neither may pick. The
  // third meets ' Old Mill ', which is handed over without its outer blanks.
  await userEvent.keyboard('{Enter} {Enter}Old Mill {Enter}');
  expect(onPlace.mock.calls).toEqual([['Old Mill']]);
});

test('files that can’t be read are read again when the person asks', async () => {
  // Only the first reading fails; each later one gives the folder, so 'Plan.html' can appear only
  // if the button really reads again.
  const readFolders = vi.fn().mockRejectedValueOnce(new Error('down'));
  readFolders.mockResolvedValue([{ path: 'w', tree: [{ name: 'Plan.html', type: 'file' }] }]);
  const given = { filePath: 'w/x.html', readText: () => '', readFolders, act: () => {}, onClose: () => {} };
  const screen = await render(<DocumentDialog name="fileChip" {...given} />);
  await screen.getByTestId('unread').getByRole('button').click();
  await expect.poll(() => document.querySelector('dialog, [role=dialog]')?.textContent).toContain('Plan.html');
});

test('a placeholder is handed over with its label', async () => {
  const onPick = vi.fn();
  const screen = await render(<PlaceholderDialog t={t} onClose={() => {}} onPick={onPick} />);
  await screen.getByRole('button', { name: 'Person' }).click();
  expect(onPick.mock.calls).toEqual([['person', 'Person']]);
});

test('a border is told with its look; the colour behind the words stays until another one is chosen', async () => {
  const onApply = vi.fn();
  // This border starts with a fill of its own, which makes it visible whether an untouched fill is
  // left out of what is applied.
  const now = { sides: 'left', width: 2, padPt: 6, color: '#e11d48', fill: '#eeeeff' } as const;
  const screen = await render(<BorderDialog t={t} now={now} onClose={() => {}} onApply={onApply} />);
  const apply = screen.getByRole('button', { name: 'Apply' });
  await screen.getByRole('spinbutton', { name: 'Width of the line, in points' }).fill('3');
  await apply.click();
  await screen.getByRole('combobox').selectOptions('No border');
  await screen
    .getByRole('group', { name: 'Colour behind the words' })
    .getByRole('button', { name: 'None' })
    .click();
  await apply.click();
  // The first call has the new width of 3 but no fill, as none was picked. The second has no
  // width, padding or colour, because a border without sides has no line to describe.
  expect(onApply.mock.calls).toEqual([
    [{ sides: 'left', width: 3, padPt: 6, color: '#e11d48' }],
    [{ sides: 'none', fill: 'none' }],
  ]);
});

test('a list goes on from a whole number', async () => {
  const onApply = vi.fn();
  const screen = await render(<ListStartDialog t={t} onClose={() => {}} onApply={onApply} />);
  const field = screen.getByRole('spinbutton');
  // 0 is too small, 2.5 isn't whole and an empty field counts as 0, so Enter passes on only the 5.
  for (const typed of ['0', '2.5', '', '5']) {
    await field.fill(typed);
    await userEvent.keyboard('{Enter}');
  }
  expect(onApply.mock.calls).toEqual([[5]]);
});

test('only files that a reader of the document may meet are offered', () => {
  const file = (name: string) => ({ name, type: 'file' as const });
  const folder = (name: string, ...children: ReturnType<typeof file>[]) => ({
    name,
    type: 'folder' as const,
    children,
  });
  const folders = [
    {
      path: 'w/a',
      tree: [file('open.html'), file('b.pdf'), folder('.data', file('x.csv')), folder('sub', file('c.png'))],
    },
    { path: 'other/z', tree: [file('d.html')] },
  ];
  // The open page itself, the file under '.data' and the folder of another workspace drop out; the
  // rest keep the order of the tree.
  expect(chipFiles(folders, 'w/a/open.html').map(({ path }) => path)).toEqual(['w/a/b.pdf', 'w/a/sub/c.png']);
});
