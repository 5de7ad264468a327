/*
 * Drives the mounted chart editor in a browser, with the test playing the frame's part. What the
 * editor sends is collected, and answers are fed in through `takeFrameReport`, which reaches the
 * listeners that the editor registers. The tests cover what its controls send, when the title
 * follows the plotted columns, and what late or absent answers do.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import type { SheetChartEdit, SheetChartSpec } from '#shared/charts/sheet/sheet-chart-spec.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { ChartEditor } from './chart-editor.tsx';

afterEach(() => cleanup());

const edit: SheetChartEdit = {
  selector: '#chart-1',
  spec: {
    type: 'column',
    range: 'A1:C4',
    x: 0,
    series: [1, 2],
    headers: true,
    title: 'Costs',
    legend: 'none',
  },
  columns: [
    { offset: 0, letter: 'A', name: 'Month' },
    { offset: 1, letter: 'B', name: 'Bread' },
    { offset: 2, letter: 'C', name: 'Soup' },
  ],
};

test('every choice is sent at once, and a range only when it can be read', async () => {
  const sent: SheetChartSpec[] = [];
  const send = ({ value = '' }: ToolbarAction) => sent.push(JSON.parse(value));
  const screen = await render(<ChartEditor edit={edit} send={send} onClose={() => {}} />);
  await screen.getByRole('button', { name: 'Pie' }).click();
  // The legend was "none", so choosing a pie turns one on in the same change.
  expect(sent.at(-1)).toEqual({ ...edit.spec, type: 'pie', legend: 'right' });
  await screen.getByRole('checkbox', { name: 'Bread' }).click();
  // Bread is offset 1 and was plotted, so the click takes it out of [1, 2].
  expect(sent.at(-1)?.series).toEqual([2]);
  await screen.getByLabelText('Labels').selectOptions('Soup');
  // A column can't be labels and series at once: Soup, offset 2, moves to `x` and leaves the
  // series empty.
  expect(sent.at(-1)).toMatchObject({ x: 2, series: [] });
  const steps = sent.length;
  await screen.getByLabelText('Cells').fill('A1:');
  expect(sent.length).toBe(steps);
  await screen.getByLabelText('Cells').fill('a1:b3');
  expect(sent.at(-1)?.range).toBe('A1:B3');
});

test('a title that nobody has written follows what is plotted', async () => {
  const sent: SheetChartSpec[] = [];
  const send = ({ value = '' }: ToolbarAction) => sent.push(JSON.parse(value));
  // This equals the title made from offsets 1 and 2, so the editor treats it as not written by
  // anybody.
  const own = { ...edit, spec: { ...edit.spec, title: 'Bread and Soup' } };
  const screen = await render(<ChartEditor edit={own} send={send} onClose={() => {}} />);
  await screen.getByRole('checkbox', { name: 'Bread' }).click();
  await screen.getByLabelText('Labels').selectOptions('None');
  await screen.getByLabelText('Title').fill('Soup!');
  await screen.getByRole('checkbox', { name: 'Bread' }).click();
  // Unticking Bread leaves one series by Month, and without labels only its name remains. Once
  // "Soup!" is typed, ticking Bread again no longer touches the title.
  expect(sent.map(({ title }) => title)).toEqual(['Soup by Month', 'Soup', 'Soup!', 'Soup!']);
});

test('late answers take nothing back that was typed, and a chart that is gone closes its editor', async () => {
  const asked: ToolbarAction[] = [];
  const onClose = vi.fn();
  const screen = await render(
    <ChartEditor edit={edit} send={(action) => asked.push(action)} onClose={onClose} />,
  );
  const answer = (title: string) =>
    takeFrameReport('sheet-chart:edit', { ...edit, spec: { ...edit.spec, title } });
  const title = screen.getByLabelText('Title');
  await title.click();
  // Three keystrokes send three changes, so three answers are due before one of them may be shown.
  await userEvent.keyboard('{End} in');
  answer('Costs ');
  await expect.element(title).toHaveValue('Costs in');
  answer('Costs i');
  answer('Costs in');
  // An undo in the sheet: the editor asks what the chart says now.
  takeFrameReport('undo-state', { lastOp: 'undo' });
  // The question carries no `value`: it asks for the chart's state without changing it.
  expect(asked.at(-1)).toEqual({ command: 'updateSheetChart', target: '#chart-1' });
  answer('Costs');
  await expect.element(title).toHaveValue('Costs');
  expect(onClose).not.toHaveBeenCalled();
  // Nothing answers this question, so the editor's deadline runs out and calls `onClose`.
  takeFrameReport('undo-state', { lastOp: 'undo' });
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
});
